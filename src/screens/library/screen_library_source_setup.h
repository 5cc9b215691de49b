#pragma once

#include <set>

#include "screens/library/screen_library_source.h"

class Screen;
class ScreenImage;
class Setup;

/// Pages of an open setup. The source keeps the setup open, and follows its changes. A page keeps its tile,
/// even if it gets another number.
class ScreenLibrarySourceSetupBase : public ScreenLibrarySource {
  public:
    ~ScreenLibrarySourceSetupBase() override;

    const std::shared_ptr<Setup>& getSetup() const { return setup; }
    /// Updates the items. Emits `changed` if there is a difference.
    void load() override;
    /// Draws a page in the size of the display, for the items.
    wxImage render(const ScreenPage& page);

  protected:
    ScreenLibrarySourceSetupBase(qwx::CacheContext* cache, std::shared_ptr<Setup> setup);

    /// Returns the page numbers in the order of the rows. 0 stands for "All Screens". Numbers without a page
    /// are ignored.
    virtual std::vector<uint16_t> wantedPageIds(const Screen& screen) const = 0;

  private:
    ScreenLibraryItem::Pointer itemFor(uint16_t id);
    void onPageChanged(uint16_t id);

    const std::shared_ptr<Setup> setup;
    const quor::GuardedPtr<Screen> screen;
    std::unique_ptr<ScreenImage> image; // null until it is needed
};

/// All pages that users see, in the order of their numbers.
class ScreenLibrarySourceSetup final : public ScreenLibrarySourceSetupBase {
  public:
    enum class FirstRow { FirstPage, AllScreens };

    ScreenLibrarySourceSetup(qwx::CacheContext* cache, std::shared_ptr<Setup> setup,
                             FirstRow firstRow = FirstRow::FirstPage);

  private:
    std::vector<uint16_t> wantedPageIds(const Screen& screen) const override;

    const FirstRow firstRow;
};

/// Only the pages that were set; none at first.
class ScreenLibrarySourceSetupSelection final : public ScreenLibrarySourceSetupBase {
  public:
    ScreenLibrarySourceSetupSelection(qwx::CacheContext* cache, std::shared_ptr<Setup> setup)
        : ScreenLibrarySourceSetupBase(cache, std::move(setup)) {}

    const std::set<uint16_t>& pageIds() const { return chosen; }
    /// Sets the pages, and updates the items. 0 stands for "All Screens". Numbers without a page are ignored.
    void setPageIds(std::set<uint16_t> ids);

  private:
    std::vector<uint16_t> wantedPageIds(const Screen&) const override {
        return {chosen.begin(), chosen.end()};
    }

    std::set<uint16_t> chosen;
};
