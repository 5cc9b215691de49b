#pragma once

#include <chrono>

#include "framework/services/directory_watcher.h"
#include "screens/library/library_file_scan.h"
#include "screens/library/screen_library_source.h"

class ScreenLibrarySourceFile;

/// The pages of all packages and setups in a folder, file by file. Once loaded, the source follows the
/// changes in the folder. A file is read again only if it has changed, or if the cache was cleared.
class ScreenLibrarySourceDir final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceDir(qwx::CacheContext& cache, quor::String folder, bool isRecursive);
    ~ScreenLibrarySourceDir() override;

    /// Throws a quor::Exception when the cache's workers are stopped.
    void load() override;

    int count() const override { return ends.empty() ? 0 : ends.back(); }
    ScreenLibraryItem::Pointer getItem(int row) const override;
    // Both functions throw a quor::InternalException, as several files can have a page with the same number.
    int rowFromPageId(uint16_t id) const override;
    uint16_t pageIdFromRow(int row) const override;

  private:
    struct Entry {
        std::unique_ptr<ScreenLibrarySourceFile> source;
        uint64_t modified = 0;
        int generation = -1; ///< `CacheContext::generation` when the file was loaded
    };

    void startScan();
    void followChange();
    void rest(std::chrono::steady_clock::duration afterWork);
    void takeFiles(const std::vector<LibraryFile>& files);
    Entry makeEntry(const quor::String& path);
    void countRows();
    int firstRowOf(size_t entry) const { return entry == 0 ? 0 : ends[entry - 1]; }

    const quor::String folder;
    const bool isRecursive;
    std::vector<Entry> entries;
    std::vector<int> ends; // for each entry, the row after its last row
    LibraryFileScan scan;
    bool hasChanged = false; ///< since the last scan began
    bool isResting = false;
    quor::DirectoryWatcher watcher;
    quor::SignalConnection watch;
};
