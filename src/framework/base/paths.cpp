#include "framework/base/paths.h"

#include <algorithm>
#include <string_view>

#include <wx/strconv.h>

#include "framework/base/characters.h"
#include "platform/desktop.h"

namespace quor {

namespace {

using View = std::wstring_view;

constexpr View bothSeparators = L"/\\";

bool isSeparator(wchar_t character) {
    return bothSeparators.find(character) != View::npos;
}

bool isUnc(View path) {
    return path.size() >= 2 && isSeparator(path[0]) && path[0] == path[1];
}

/// True if the path begins at this system's own root.
bool isNative(View path) {
    return path.starts_with(L'/') && !isUnc(path);
}

View separatorsOf(View path) {
    return isNative(path) ? L"/" : bothSeparators;
}

/// True if the path begins with a drive, such as "C:\". But "a:b" is only a name.
bool startsWithDrive(View path) {
    if (path.size() < 2 || path[1] != L':') return false;
    return isAsciiLetter(path[0]) && (path.size() == 2 || isSeparator(path[2]));
}

/// Returns the length of a drive or a server's name, with the separators before it.
size_t rootNameLength(View path) {
    if (startsWithDrive(path)) return 2;
    if (!isUnc(path)) return 0;
    return std::min(path.find_first_of(bothSeparators, 2), path.size());
}

/// Returns the length of the root's name and the separators behind it.
size_t rootLength(View path) {
    return std::min(path.find_first_not_of(separatorsOf(path), rootNameLength(path)), path.size());
}

size_t fileNameStart(View path) {
    const size_t separator = path.find_last_of(separatorsOf(path));
    return std::max(rootLength(path), separator == View::npos ? 0 : separator + 1);
}

/// Returns the file name without a suffix such as ":notes", which other systems allow.
View plainFileName(View path) {
    const View name = path.substr(fileNameStart(path));
    return rootNameLength(path) ? name.substr(0, name.find(L':')) : name;
}

size_t stemLength(View name) {
    const size_t dot = name.rfind(L'.');
    return dot == View::npos || dot == 0 || name == L".." ? name.size() : dot;
}

View stemOf(View path) {
    const View name = plainFileName(path);
    return name.substr(0, stemLength(name));
}

View extensionOf(View path) {
    const View name = plainFileName(path);
    return name.substr(stemLength(name));
}

/// True if this ending is an extension. The text after the dot in "Spa 1.5" and in "Spa v1.2 wet" belongs to
/// the name.
bool isExtension(View ending) {
    const bool hasLetter = ending.find_first_not_of(L".0123456789") != View::npos;
    return ending == L"." || (hasLetter && ending.find(L' ') == View::npos);
}

/// Returns the separator that the path itself uses.
wchar_t joinerOf(View path) {
    return rootNameLength(path) && path.find(L'/') == View::npos ? L'\\' : L'/';
}

/// Turns bytes that aren't UTF-8 into private characters, and these back into the bytes.
wxMBConvUTF8 systemPathEncoding() {
    return wxMBConvUTF8(wxMBConvUTF8::MAP_INVALID_UTF8_TO_PUA);
}

} // namespace

std::filesystem::path toSystemPath(const String& path) {
    const wxCharBuffer bytes = systemPathEncoding().cWC2MB(path.wx_str(), path.length(), nullptr);
    return std::string(bytes.data(), bytes.length());
}

String fromSystemPath(const std::filesystem::path& path) {
    return wxString(path.c_str(), systemPathEncoding());
}

String fileName(const String& path) {
    return path.view().substr(fileNameStart(path.view()));
}

String fileStem(const String& path) {
    return stemOf(path.view());
}

String fileStemAll(const String& path) {
    View stem = plainFileName(path.view());
    while (isExtension(stem.substr(stemLength(stem)))) stem = stem.substr(0, stemLength(stem));
    return stem;
}

String fileExtension(const String& path) {
    return extensionOf(path.view());
}

String fileExtensionNoDot(const String& path) {
    const View extension = extensionOf(path.view());
    return extension.empty() ? extension : extension.substr(1);
}

String lowerExtensionNoDot(const String& path) {
    return fileExtensionNoDot(path).lower();
}

bool hasExtension(const String& path, const String& extension) {
    return lowerExtensionNoDot(path) == extension.lower();
}

String removeExtension(const String& path) {
    return path.view().substr(0, fileNameStart(path.view()) + stemOf(path.view()).size());
}

String parentPath(const String& path) {
    const View whole = path.view();
    const size_t root = rootLength(whole);
    const size_t last = whole.substr(0, fileNameStart(whole)).find_last_not_of(separatorsOf(whole));
    return whole.substr(0, std::max(root, last == View::npos ? 0 : last + 1));
}

String appendPath(const String& folder, const String& path) {
    const View added = path.view();
    if (folder.empty() || rootLength(added)) return path;
    const bool isSeparated = separatorsOf(folder.view()).find(folder.view().back()) != View::npos;
    return isSeparated ? folder + path : folder + String(wxString(joinerOf(folder.view()))) + path;
}

String pathInFolder(const String& folder, const String& fileName) {
    return folder.view().ends_with(L'/') ? folder + fileName : folder + "/" + fileName;
}

bool isAbsolutePath(const String& path) {
    return isNative(path.view()) || rootNameLength(path.view()) > 0;
}

String rootPath(const String& path) {
    return isAbsolutePath(path) ? path.view().substr(0, rootLength(path.view())) : View();
}

bool isRootPath(const String& path) {
    return isAbsolutePath(path) && rootLength(path.view()) == path.length();
}

bool isUncPath(const String& path) {
    return isUnc(path.view());
}

bool isUncServerPath(const String& path) {
    return isUnc(path.view()) && rootNameLength(path.view()) == path.length();
}

bool isFileUrl(const String& text) {
    return text.lower().StartsWith(wxS("file:"));
}

String pathFromFileUrl(const String& url) {
    const auto path = platform::pathFromFileUrl(url.toUtf8());
    if (!path) return {};
    const String text = fromSystemPath(*path);
    // In a URL, a drive comes after the slash that begins the path.
    const bool hasDrive = startsWithDrive(text.view().substr(1));
    return hasDrive ? String(text.view().substr(1)) : text;
}

String localPathFromText(const String& text) {
    String path = String::fromTrimmed(text);
    if (isFileUrl(path)) return pathFromFileUrl(path);
    if (!isAbsolutePath(path)) path.Replace(wxS("\\"), wxS("/"));
    return path;
}

} // namespace quor
