#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A file that cannot be read or written; says which and why.
class FileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Where everything lies that stays on this device. Empty in tests that write nothing.
struct DataFolder {
    std::string path;
};

namespace Files {
/// The whole file, or nothing if there is none. Any other trouble is a FileError.
std::optional<std::string> Read(const std::string& path);

/// The steps of a safe write, for tests that end the process between any two of them.
enum class WriteStep { Begun, Written, Flushed, OldKept, Renamed };
/// Writes beside the file, flushes to disk and renames: whoever reads finds the old text or the new one, whole.
/// With a name for it, the file as it was before stays as well. Makes missing folders.
void Write(const std::string& path, std::string_view text, const std::string& keepOldAs = {},
           const std::function<void(WriteStep)>& atStep = {});
/// The same without waiting for the disk, which follows on another thread. A process that ends at once loses nothing.
void WriteSwiftly(const std::string& path, std::string_view text, const std::string& keepOldAs = {});
/// One line at the end of a file; for logs that may lose their last line.
void Append(const std::string& path, std::string_view text);

bool Exists(const std::string& path);
/// True if there was one.
bool Remove(const std::string& path);
/// Replaces what stands there.
void Move(const std::string& from, const std::string& to);
void RemoveFolder(const std::string& path);
/// Throws FileError unless a file can be written there.
void MakeFolder(const std::string& path);
/// Held by the program that uses a folder, as long as it runs. A second one gets a FileError.
class FolderLock {
public:
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int _file;
};
/// File names below a folder with this ending, sorted; folders are walked too ("en/texts.csv").
std::vector<std::string> List(const std::string& folder, std::string_view ending);
}  // namespace Files

/// What comes with the game: tables, texts, views, pictures, sounds. Names are relative: "views/Menu.xml".
namespace Assets {
/// The folder is found beside the program or above the working folder; KESTRIUM_ASSETS names another.
const std::string& Folder();
void SetFolder(std::string folder);
std::string Path(std::string_view name);
/// A missing one is a FileError.
std::string Read(std::string_view name);
bool Exists(std::string_view name);
}  // namespace Assets
