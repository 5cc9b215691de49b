#pragma once

#include <chrono>

#include "framework/services/directory_watcher.h"
#include "screens/library/library_file_scan.h"
#include "screens/library/screen_library_source.h"

class ScreenLibrarySourceFile;

/// The pages of all packages and setups in a folder, file after file. Once it is loaded it follows the
/// folder; a file is read again only when it has changed, or the cache was cleared.
class ScreenLibrarySourceDir final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceDir(qwx::CacheContext& cache, quor::String folder, bool isRecursive);
    ~ScreenLibrarySourceDir() override;

    /// Throws a quor::Exception when the cache's workers are stopped.
    void load() override;

    int count() const override { return ends.empty() ? 0 : ends.back(); }
    ScreenLibraryItem::Pointer getItem(int row) const override;
    // Many files have a page of one number: both throw a quor::InternalException.
    int rowFromPageId(uint16_t id) const override;
    uint16_t pageIdFromRow(int row) const override;

  private:
    struct Entry {
        std::unique_ptr<ScreenLibrarySourceFile> source;
        uint64_t modified = 0;
        int generation = -1; ///< of the cache, when the file was loaded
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
    std::vector<int> ends; // of each entry's rows
    LibraryFileScan scan;
    bool hasChanged = false; ///< since the last scan began
    bool isResting = false;
    quor::DirectoryWatcher watcher;
    quor::SignalConnection watch;
};
