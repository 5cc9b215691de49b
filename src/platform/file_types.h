#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// What the desktop knows of a kind of files. Any thread may ask.
namespace platform {

/// The type that the name of a file tells, as a MIME type. Nobody looks at the file.
std::string fileTypeOf(const std::filesystem::path& path);
/// That of all folders.
inline constexpr const char* folderType = "inode/directory";

struct FileTypeDescription {
    std::string name; ///< in the user's language
    /// Names in the desktop's icon theme, from the closest to the most general one.
    std::vector<std::string> iconNames;
};
FileTypeDescription describeFileType(const std::string& type);

} // namespace platform
