#pragma once

#include <filesystem>
#include <vector>

/// Makes the desktop's file manager show something. Both functions return false if no file manager responds.
namespace platform {

/// Opens the folder of a file, with the file selected.
bool showInFileManager(const std::filesystem::path& file);
/// Opens the "Properties" of files and folders.
bool showFileProperties(const std::vector<std::filesystem::path>& files);

} // namespace platform
