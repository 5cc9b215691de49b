#pragma once

#include <filesystem>
#include <vector>

/// What the desktop's file manager shows for other programs. False when there is none that answers.
namespace platform {

/// Opens the folder of a file, with the file selected.
bool showInFileManager(const std::filesystem::path& file);
/// Opens "Properties" of files and folders.
bool showFileProperties(const std::vector<std::filesystem::path>& files);

} // namespace platform
