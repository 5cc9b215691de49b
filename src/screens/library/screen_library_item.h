#pragma once

#include <memory>
#include <vector>

#include <wx/bitmap.h>

#include "screens/library/screen_library_page_info.h"

/// One page as a tile of the library shows it. It may outlive its source and its page, and keeps its texts
/// then. Belongs to the UI thread.
class ScreenLibraryItem {
  public:
    using Pointer = std::shared_ptr<ScreenLibraryItem>;

    virtual ~ScreenLibraryItem() = default;

    const ScreenLibraryPageInfo& info() const { return attributes; }
    uint16_t pageId() const { return attributes.page; }
    const quor::String& name() const { return attributes.name; }
    /// The file that it comes from; empty without one.
    const quor::String& sourcePath() const { return path; }
    /// When that file was last written, as `quor::getFileModifiedTime` tells it; 0 for an open setup.
    virtual uint64_t modifiedTime() const { return 0; }
    virtual quor::String toolTip() const = 0;
    virtual bool isDefaultPage() const { return attributes.isDefault; }
    /// Whether it is no user's screen, and so can't be moved.
    virtual bool isPredefinedPage() const;

    /// A picture of the height that `thumbnailHeight` tells. Invalid while there is none: the source's
    /// `itemChanged` tells when one has come.
    virtual wxBitmap getThumbnail(wxSize size) = 0;
    /// Whether the last one that was asked for could not be drawn, so that nobody need wait for it.
    bool isPictureDamaged() const { return hasDamagedPicture; }
    wxBitmap getFullImage() { return getThumbnail({0, 0}); }

    /// Replaces a page of an open setup by this one, in one undo step. Throws a quor::Exception, and changes
    /// nothing, when this one can't be had.
    virtual void assignTo(ScreenPage& target) const = 0;
    /// Reads the attributes from the page again.
    virtual void refresh() {}

  protected:
    ScreenLibraryPageInfo attributes;
    quor::String path;
    bool hasDamagedPicture = false;
};

using ScreenLibraryItems = std::vector<ScreenLibraryItem::Pointer>;

/// How high the picture of a screen is that fits into a size. It is never larger than the screen. A negative
/// width asks for the height alone, and 0 x 0 for the whole screen.
int thumbnailHeight(wxSize requested, wxSize screen);
/// The picture of a screen at a height, with its proportions.
wxBitmap makeThumbnail(const wxImage& picture, int height);
