#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// What the desktop does with files on the user's behalf. All functions answer at once; false means that the
/// desktop refused.
namespace platform {

/// Opens a file in the program that the user prefers for its type, and a folder in the file manager.
bool openOnDesktop(const std::filesystem::path& path);
/// Opens the folder of a file in the file manager, with the file selected where the file manager can.
bool revealOnDesktop(const std::filesystem::path& path);
/// Moves a file or a whole folder to the wastebasket. There is none on some media.
bool moveToTrash(const std::filesystem::path& path);
/// Copies a file with its rights, times and attributes to a path that is free. A link stays a link. `proceed`
/// hears how many bytes are copied, and ends the copying when it answers false: this does, too, then. Throws
/// a `std::runtime_error` that tells the reason in the user's language. An incomplete copy may stay behind.
bool copyFile(const std::filesystem::path& from, const std::filesystem::path& to,
              const std::function<bool(std::uint64_t bytes)>& proceed);

/// The "file:" URL of an absolute path, whatever the bytes of its names.
std::string fileUrl(const std::filesystem::path& path);
/// The path in a "file:" URL, unless the file is on another machine.
std::optional<std::filesystem::path> pathFromFileUrl(const std::string& url);

/// A link to a file or folder, as the desktop keeps them in files of their own (".desktop").
struct DesktopLink {
    std::string name;
    std::filesystem::path target;
};
/// Nothing when the file is no such link, or when it leads to no file.
std::optional<DesktopLink> readDesktopLink(const std::filesystem::path& file);
bool writeDesktopLink(const std::filesystem::path& file, const DesktopLink& link);

} // namespace platform
