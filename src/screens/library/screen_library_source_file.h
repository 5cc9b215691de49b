#pragma once

#include <optional>
#include <set>

#include "screens/library/library_file_reader.h"
#include "screens/library/screen_library_source.h"

/// The pages of one setup file or package, as the disk cache describes them. The source has no pages until it
/// is loaded. The file isn't kept open.
class ScreenLibrarySourceFile final : public ScreenLibrarySource {
  public:
    ScreenLibrarySourceFile(qwx::CacheContext& cache, quor::String path);

    const quor::String& path() const { return filePath; }
    /// The size of the file's screens; 640 x 480 until it is known.
    wxSize screenSize() const;

    /// First shows the cached description of the file, and then its contents. Throws a quor::Exception if the
    /// cache's workers are stopped.
    void load() override;

    /// Returns a page's stored picture, scaled to this height. It is invalid until a worker has loaded it.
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
    std::optional<int> busyGeneration; // `CacheContext::generation`, while the file is read
    // `CacheContext::generation` when missing pictures were last drawn again.
    std::optional<int> rebuiltGeneration;
    std::set<std::string> pendingThumbnails;
    std::set<std::string> missingPictures;
};
