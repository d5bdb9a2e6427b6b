#pragma once
#include "engine/core/Files.h"

/// The save on disk: the root's JSON text, enciphered, as Base64, compressed. The file before it is kept, and one that
/// cannot be read is moved aside and never lost.
class SaveFile {
public:
    explicit SaveFile(std::string folder);

    /// The newest text that can be read: a cloud copy that was about to take over, the save, the one before it, or a
    /// save of the first versions. `accept` looks at each and refuses by throwing. Nothing if there is none.
    std::optional<std::string> Read(const std::function<void(const std::string&)>& accept);
    /// Safe to call on another thread.
    void Write(std::string_view json, const std::function<void(Files::WriteStep)>& atStep = {}) const;

    /// A text from elsewhere is first put beside the save; it takes over now, or at the next start.
    void Prepare(std::string_view json) const;
    void TakeOver() const;
    void Delete() const;

    static std::string Encode(std::string_view json);
    /// Throws std::runtime_error for a damaged text.
    static std::string Decode(std::string_view file);

private:
    std::string Path(const char* name) const { return _folder + "/" + name; }
    std::optional<std::string> TryRead(const char* name, const std::function<void(const std::string&)>& accept) const;
    std::string _folder;
};
