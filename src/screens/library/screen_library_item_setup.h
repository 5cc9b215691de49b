#pragma once

#include "framework/base/guarded_object.h"
#include "screens/library/screen_library_item.h"

class ScreenLibrarySourceSetupBase;

/// A page of an open setup. It is drawn once for each change and height.
class ScreenLibraryItemSetup final : public ScreenLibraryItem {
  public:
    ScreenLibraryItemSetup(ScreenLibrarySourceSetupBase& source, ScreenPage& page);

    /// Null once it is gone.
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
    const std::string keyPrefix; // of its own: another page may come to have its number and count of changes
};
