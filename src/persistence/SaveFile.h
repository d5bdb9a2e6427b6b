#pragma once
#include "engine/core/Files.h"

/// The save on disk: the root's JSON text, enciphered, as Base64, compressed. The file before it is kept, and one that
/// cannot be read is set aside and never lost.
class SaveFile {
public:
    explicit SaveFile(std::string folder);

    /// Looks at a text and refuses it by throwing. One that may leave out what does not fit is asked only after every
    /// text was refused as a whole.
    using Accept = std::function<void(const std::string& json, bool mayLeaveOut)>;
    /// The newest text that can be read: a cloud copy that was about to take over, the save, the one before it, or a
    /// save of the first versions. Nothing if there is none.
    std::optional<std::string> Read(const Accept& accept);
    /// Safe to call on another thread.
    void Write(std::string_view json, const std::function<void(Files::WriteStep)>& atStep = {}) const;

    /// A text from elsewhere is first put beside the save; it takes over now, or at the next start.
    void Prepare(std::string_view json) const;
    void TakeOver() const;
    /// With all that was ever set aside.
    void Delete() const;

    static std::string Encode(std::string_view json);
    /// Throws std::runtime_error for a damaged text.
    static std::string Decode(std::string_view file);

private:
    std::string Path(const char* name) const { return _folder + "/" + name; }
    std::string ReadText(const char* name) const;
    void SetAside(const char* name, const std::string& why, bool isStillUsed) const;
    std::string _folder;
};
