/*
 * Derives the paths of cache files from a log's path and a channel's name. Each log gets its own
 * folder, and each channel name is made fit for a file name in it.
 */
#include "logdata/channels/channel_cache_names.h"

#include <algorithm>

#include "framework/base/paths.h"
#include "framework/base/text_encoding.h"
#include "framework/services/digests.h"
#include "framework/services/known_folders.h"

namespace qtr {

quor::String digestOfText(const quor::String& text) {
    return quor::gost94Text(quor::Gost94::of(quor::encodeCodePage(quor::codepage::utf16, text.view())));
}

quor::String cacheFolderFor(const quor::String& logPath) {
    if (logPath.empty()) return {};
    const quor::String caches =
        quor::pathInFolder(quor::getAppDataFolder(quor::ProgramFolder::Cache, false), "cache");
    // The digest covers the full path, so logs with the same file name in different folders don't
    // share a cache folder.
    return quor::pathInFolder(caches, digestOfText(logPath) + "-" + quor::fileName(logPath));
}

quor::String cacheFileFor(const quor::String& logPath, const quor::String& channelName) {
    if (logPath.empty()) return {};
    constexpr std::wstring_view reserved = L"\"*/:<>?\\|";
    std::wstring name(channelName.view());
    // `Speed/Max` becomes `Speed_Max`; the slash would otherwise separate folders.
    std::ranges::replace_if(
        name, [&](wchar_t letter) { return reserved.find(letter) != reserved.npos; }, L'_');
    return quor::pathInFolder(cacheFolderFor(logPath), name);
}

} // namespace qtr
