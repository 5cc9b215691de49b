#pragma once

#include <memory>
#include <vector>

#include <wx/bitmap.h>

#include "screens/library/screen_library_page_info.h"

/// A tile of the library, which shows a page. It may outlive its source and its page, and then keeps its
/// texts. Only the UI thread may use it.
class ScreenLibraryItem {
  public:
    using Pointer = std::shared_ptr<ScreenLibraryItem>;

    virtual ~ScreenLibraryItem() = default;

    const ScreenLibraryPageInfo& info() const { return attributes; }
    uint16_t pageId() const { return attributes.page; }
    const quor::String& name() const { return attributes.name; }
    /// The path of the page's file; empty if there is none.
    const quor::String& sourcePath() const { return path; }
    /// When the file was last written, in the units of `quor::getFileModifiedTime`; 0 for an open setup.
    virtual uint64_t modifiedTime() const { return 0; }
    virtual quor::String toolTip() const = 0;
    virtual bool isDefaultPage() const { return attributes.isDefault; }
    /// True if the page isn't one of the user's screens. Such a page can't be moved.
    virtual bool isPredefinedPage() const;

    /// Returns a picture whose height is given by `thumbnailHeight`. It is invalid until it has been loaded:
    /// the source then emits `itemChanged`.
    virtual wxBitmap getThumbnail(wxSize size) = 0;
    /// True if the last requested picture can't be drawn.
    bool isPictureDamaged() const { return hasDamagedPicture; }
    wxBitmap getFullImage() { return getThumbnail({0, 0}); }

    /// Replaces a page of an open setup by this one, in one undo step. Throws a quor::Exception, and changes
    /// nothing, if this page can't be loaded.
    virtual void assignTo(ScreenPage& target) const = 0;
    /// Reads the attributes from the page again.
    virtual void refresh() {}

  protected:
    ScreenLibraryPageInfo attributes;
    quor::String path;
    bool hasDamagedPicture = false;
};

using ScreenLibraryItems = std::vector<ScreenLibraryItem::Pointer>;

/// Returns the height of a screen's picture that fits into a size. The picture is never larger than the
/// screen. If the width is negative, only the height counts. 0 x 0 stands for the whole screen.
int thumbnailHeight(wxSize requested, wxSize screen);
/// Scales the picture of a screen to a height, and keeps its proportions.
wxBitmap makeThumbnail(const wxImage& picture, int height);
