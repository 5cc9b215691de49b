#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// Returns what the desktop knows about types of files. Thread-safe.
namespace platform {

/// Returns the MIME type for the name of a file. Doesn't read the file.
std::string fileTypeOf(const std::filesystem::path& path);
/// The type of all folders.
inline constexpr const char* folderType = "inode/directory";

struct FileTypeDescription {
    std::string name; ///< in the user's language
    /// Names in the desktop's icon theme, from the closest to the most general one.
    std::vector<std::string> iconNames;
};
FileTypeDescription describeFileType(const std::string& type);

} // namespace platform
