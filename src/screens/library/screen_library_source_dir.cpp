/*
 * Joins the pages of many files into one list of rows. load() sets up the folder watch and starts
 * a scan, whose result takeFiles turns into one child source per file. A child that gets other
 * pages leads to countRows, which finds the row limits anew; a change in one item is passed on
 * with its row shifted. Changes in the folder arrive at followChange, which works with rest to
 * decide when the next scan may begin.
 */
#include "screens/library/screen_library_source_dir.h"

#include <algorithm>
#include <unordered_map>

#include "framework/base/exception.h"
#include "framework/services/timer_service.h"
#include "screens/library/screen_library_source_file.h"
#include "widgets/graphics/cache_context.h"

ScreenLibrarySourceDir::ScreenLibrarySourceDir(qwx::CacheContext& cache, quor::String folder,
                                               bool isRecursive)
    : ScreenLibrarySource(&cache), folder(std::move(folder)), isRecursive(isRecursive) {}

ScreenLibrarySourceDir::~ScreenLibrarySourceDir() = default;

void ScreenLibrarySourceDir::load() {
    if (!cacheContext()) return;
    // A repeated load() keeps the existing watch and only scans again. The watch begins before the
    // scan, so that a change made during the scan is noticed.
    if (!watch.isConnected() && !folder.empty()) {
        using Depth = quor::DirectoryWatcher::Depth;
        watch = watcher.watch(
            folder, this, [this](const quor::String&) { followChange(); },
            isRecursive ? Depth::WholeTree : Depth::FolderAlone);
    }
    startScan();
}

void ScreenLibrarySourceDir::startScan() {
    // Reset before the scan and not after it: a change during the scan sets it again, and is then
    // followed after the rest.
    hasChanged = false;
    const auto begin = std::chrono::steady_clock::now();
    scan.start(cacheContext()->primaryService(), folder, LibraryFileScan::Kinds::SetupsAndPackages,
               isRecursive, [this, begin](const std::vector<LibraryFile>& files) {
                   rest(std::chrono::steady_clock::now() - begin);
                   takeFiles(files);
               });
}

/// Starts a scan after a change. A running scan isn't cancelled: otherwise, a folder that changes all the
/// time would never be shown.
void ScreenLibrarySourceDir::followChange() {
    hasChanged = true;
    // While a scan runs or rests, only the flag is kept. The timer in rest() looks at it and calls
    // this method again.
    if (!scan.isRunning() && !isResting && cacheContext()) startScan();
}

/// Delays the next scan, so that a folder that changes all the time doesn't keep a processor busy.
void ScreenLibrarySourceDir::rest(std::chrono::steady_clock::duration afterWork) {
    constexpr int restForWork = 5;
    isResting = true;
    // A scan that took 200 ms is followed by a rest of 1000 ms.
    const auto delay = std::chrono::duration_cast<std::chrono::milliseconds>(afterWork * restForWork);
    quor::TimerService::instance().singleShot(delay)->fired.connect(this, [this] {
        isResting = false;
        if (hasChanged) followChange();
    });
}

void ScreenLibrarySourceDir::takeFiles(const std::vector<LibraryFile>& files) {
    const int generation = cacheContext()->generation();
    const auto pathOf = [](const Entry& entry) { return entry.source->path(); };
    const bool areSameFiles = std::ranges::equal(entries, files, {}, pathOf, &LibraryFile::path);

    // Keyed by path, so that a file keeps its loaded source when its position changes. Entries
    // that aren't taken back are destroyed with this map.
    std::unordered_map<quor::String, Entry> known;
    for (Entry& entry : entries) {
        quor::String path = pathOf(entry);
        known.emplace(std::move(path), std::move(entry));
    }
    entries.clear();
    for (const LibraryFile& file : files) {
        const auto found = known.find(file.path);
        Entry& entry =
            entries.emplace_back(found == known.end() ? makeEntry(file.path) : std::move(found->second));
        if (entry.modified == file.modified && entry.generation == generation) continue;
        entry.modified = file.modified;
        entry.generation = generation;
        entry.source->load();
    }
    // A removed or moved file isn't announced by any child, so the rows are counted here.
    // Otherwise, the children's own signals are enough.
    if (!areSameFiles) countRows();
}

ScreenLibrarySourceDir::Entry ScreenLibrarySourceDir::makeEntry(const quor::String& path) {
    auto source = std::make_unique<ScreenLibrarySourceFile>(*cacheContext(), path);
    source->changed.connect(this, &ScreenLibrarySourceDir::countRows);
    // The source is looked up at each signal, as a scan can move it to another index. With `ends`
    // at 3 and 5, row 1 of the second file is row 4 here.
    source->itemChanged.connect(this, [this, sender = source.get()](int row) {
        const auto entry =
            std::ranges::find(entries, sender, [](const Entry& each) { return each.source.get(); });
        if (entry != entries.end()) itemChanged.emit(firstRowOf(entry - entries.begin()) + row);
    });
    return {std::move(source)};
}

void ScreenLibrarySourceDir::countRows() {
    ends.clear();
    // count() returns the last end so far, which makes this a running total: files with 3, 0 and 2
    // pages give 3, 3 and 5.
    for (const Entry& entry : entries) ends.push_back(count() + entry.source->count());
    changed.emit();
}

ScreenLibraryItem::Pointer ScreenLibrarySourceDir::getItem(int row) const {
    // Finds the first end beyond the row, which skips files without pages. With ends 3, 3 and 5,
    // row 3 is row 0 of the third file, and row 5 belongs to no entry.
    const size_t entry = std::ranges::upper_bound(ends, row) - ends.begin();
    return entry < entries.size() ? entries[entry].source->getItem(row - firstRowOf(entry)) : nullptr;
}

int ScreenLibrarySourceDir::rowFromPageId(uint16_t) const {
    throw quor::InternalException("Unexpected: ScreenLibrarySourceDir::rowFromPageId");
}

uint16_t ScreenLibrarySourceDir::pageIdFromRow(int) const {
    throw quor::InternalException("Unexpected: ScreenLibrarySourceDir::pageIdFromRow");
}
