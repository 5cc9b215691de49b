#pragma once

#include <optional>
#include <set>

#include "screens/library/library_file_reader.h"
#include "screens/library/screen_library_source.h"

/// The pages of one setup's or package's file, as the disk cache describes them. It has none until it is
/// loaded, and never keeps the file open.
class ScreenLibrarySourceFile final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceFile(qwx::CacheContext& cache, quor::String path);

    const quor::String& path() const { return filePath; }
    /// 640 x 480 until the file is known.
    wxSize screenSize() const;

    /// First shows what the cache recalls, and then what the file's contents say. The items stay until there
    /// are others. Throws a quor::Exception when the cache's workers are stopped.
    void load() override;

    /// For the items: a stored picture at a height. It is invalid until a worker has loaded it.
    wxBitmap findThumbnail(const std::string& imageHash, int height);

  private:
    using Description = LibraryFileReader::Description;
    using Reading = Description (LibraryFileReader::*)() const;

    void post(Reading reading, std::function<void(const Description&)> use);
    void installCacheData(const Description& description);
    void onPictureLoaded(const std::string& imageHash, int height, const wxBitmap& picture);
    void asyncReload();

    const quor::String filePath;
    Description data;
    int newestReading = 0;
    std::optional<int> busyGeneration;    // of the cache, while a reading runs
    std::optional<int> rebuiltGeneration; // of the cache, when missing pictures were last drawn again
    std::set<std::string> pendingThumbnails;
    std::set<std::string> missingPictures;
};
