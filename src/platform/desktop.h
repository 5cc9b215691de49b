#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// Leaves operations on files to the desktop. False means that the desktop has refused.
namespace platform {

/// Opens a file in the program that the user prefers for its type, and a folder in the file manager.
bool openOnDesktop(const std::filesystem::path& path);
/// Opens the folder of a file in the file manager, and selects the file if the file manager can do that.
bool revealOnDesktop(const std::filesystem::path& path);
/// Moves a file or a whole folder to the wastebasket. Some media have none.
bool moveToTrash(const std::filesystem::path& path);
/// Copies a file with its rights, times and attributes. Nothing may exist at the new path. A link is copied
/// as a link. `proceed` gets the number of copied bytes. If it returns false, `copyFile` stops and returns
/// false. Throws a `std::runtime_error` with the reason in the user's language. After a failure, an
/// incomplete copy may be left.
bool copyFile(const std::filesystem::path& from, const std::filesystem::path& to,
              const std::function<bool(std::uint64_t bytes)>& proceed);

/// Returns the "file:" URL of an absolute path.
std::string fileUrl(const std::filesystem::path& path);
/// Returns the path in a "file:" URL. Returns nothing if the file is on another machine.
std::optional<std::filesystem::path> pathFromFileUrl(const std::string& url);

/// A link to a file or folder, which the desktop stores in a ".desktop" file.
struct DesktopLink {
    std::string name;
    std::filesystem::path target;
};
/// Returns nothing if the file isn't a link to a file on this machine.
std::optional<DesktopLink> readDesktopLink(const std::filesystem::path& file);
bool writeDesktopLink(const std::filesystem::path& file, const DesktopLink& link);

} // namespace platform
