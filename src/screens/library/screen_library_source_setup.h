#pragma once

#include <set>

#include "screens/library/screen_library_source.h"

class Screen;
class ScreenImage;
class Setup;

/// Pages of an open setup, which it keeps open and follows. An item stays the same while its page lives, also
/// under another number. Without a cache, pictures are drawn whenever they are asked for.
class ScreenLibrarySourceSetupBase : public ScreenLibrarySource {
  public:
    ~ScreenLibrarySourceSetupBase() override;

    const std::shared_ptr<Setup>& getSetup() const { return setup; }
    /// Emits what has changed, if anything has.
    void load() override;
    /// For the items: a page as large as the display.
    wxImage render(const ScreenPage& page);

  protected:
    ScreenLibrarySourceSetupBase(qwx::CacheContext* cache, std::shared_ptr<Setup> setup);

    /// In the order of the rows. 0 stands for "All Screens", and numbers without a page are passed over.
    virtual std::vector<uint16_t> wantedPageIds(const Screen& screen) const = 0;

  private:
    ScreenLibraryItem::Pointer itemFor(uint16_t id);
    void onPageChanged(uint16_t id);

    const std::shared_ptr<Setup> setup;
    const quor::GuardedPtr<Screen> screen;
    std::unique_ptr<ScreenImage> image; // once it is needed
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

/// The pages that its owner chooses; none at first.
class ScreenLibrarySourceSetupSelection final : public ScreenLibrarySourceSetupBase {
  public:
    ScreenLibrarySourceSetupSelection(qwx::CacheContext* cache, std::shared_ptr<Setup> setup)
        : ScreenLibrarySourceSetupBase(cache, std::move(setup)) {}

    const std::set<uint16_t>& pageIds() const { return chosen; }
    /// 0 stands for "All Screens". A number without a page has no row. Models follow by themselves.
    void setPageIds(std::set<uint16_t> ids);

  private:
    std::vector<uint16_t> wantedPageIds(const Screen&) const override {
        return {chosen.begin(), chosen.end()};
    }

    std::set<uint16_t> chosen;
};
