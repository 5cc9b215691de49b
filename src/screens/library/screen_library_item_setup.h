#pragma once

#include "framework/base/guarded_object.h"
#include "screens/library/screen_library_item.h"

class ScreenLibrarySourceSetupBase;

/// A page of an open setup. Its picture is drawn again only after a change, or for another height.
class ScreenLibraryItemSetup final : public ScreenLibraryItem {
  public:
    ScreenLibraryItemSetup(ScreenLibrarySourceSetupBase& source, ScreenPage& page);

    /// Returns the page; null if it has been removed.
    ScreenPage* page() const;

    quor::String toolTip() const override;
    bool isDefaultPage() const override;
    bool isPredefinedPage() const override;
    wxBitmap getThumbnail(wxSize size) override;
    void assignTo(ScreenPage& target) const override;
    void refresh() override;

  private:
    const quor::GuardedPtr<ScreenLibrarySourceSetupBase> source;
    const quor::GuardedPtr<ScreenPage> shownPage;
    // Keeps the keys of cached pictures apart if two pages have the same change count.
    const std::string keyPrefix;
};
