#pragma once

#include <map>
#include <memory>
#include <span>
#include <vector>

#include "framework/base/signal.h"
#include "screens/page_order.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_update_listener.h"

class Gauge;
class ScreenPage;

/// Adds a `ScreenGraphics`, and a `Screen` with its pages, to each setup that is opened later. Called at
/// program start.
void plugInScreens();

/// All pages of a setup by their numbers. Get it by `setup.part<Screen>()`.
///
/// When an update of the setup ends, page objects are added, removed and renumbered to match the setup. A
/// page object is destroyed with its item, so hold it by a `GuardedPtr`. Only the setup's thread may use this
/// class.
class Screen final : public quor::GuardedObject, private SetupNodeListener, private SetupUpdateListener {
  public:
    /// Has no pages until `reloadPages` is called.
    explicit Screen(Setup& setup);
    Screen(const Screen&) = delete;
    ~Screen() override;

    /// Emitted when a gauge looks different. `pageChanged` follows.
    const quor::Signal<Gauge*> gaugeChanged;
    /// Emitted when the page with this number looks different, was added or was removed.
    const quor::Signal<uint16_t> pageChanged;
    /// Emitted when pages were added, removed or renumbered.
    const quor::Signal<> pageListChanged;

    Setup& getSetup() const { return setup; }
    /// Returns the page with this number, or null.
    ScreenPage* page(uint16_t id) const;
    /// The numbers of all pages in ascending order, without the two pages that users never see:
    /// PAGE_ALL_SCREENS and PAGE_FONTS.
    const std::vector<uint16_t>& pageIds() const { return ids; }
    /// True if the page can't be moved, or doesn't exist.
    bool isSpecialPageId(uint16_t id) const;
    /// True if the item has the number of a page that users can see.
    static bool isValidPageItem(const SetupItem& item);

    /// Creates all page objects again.
    void reloadPages();
    /// Updates the pages at once, even if an update of the setup is still open.
    void followStore();

    // Each of these functions is one undo step. `createPage` throws quor::InternalException if the page
    // already exists, and `movePage` if one of the pages is missing or can't be moved.
    ScreenPage& createPage(uint16_t id);
    /// Gives a page the number of another one. The pages between them are shifted, but special pages keep
    /// their numbers.
    void movePage(uint16_t from, uint16_t to);
    /// Moves pages in front of the target, or to the end if the target can't be moved. Special pages aren't
    /// moved. Returns the new numbers of the moved pages in ascending order.
    std::vector<uint16_t> movePages(uint16_t target, std::span<const uint16_t> moved);

  private:
    using Pages = std::map<uint16_t, std::shared_ptr<ScreenPage>>;

    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    Pages pagesOfStore();
    /// Reloads gauges with vector fonts after embedded fonts were added or removed.
    void reloadVectorTexts();
    void renumber(const PageRenumbering& renumbering, const quor::String& stepName);

    Setup& setup;
    const quor::RCPtr<SetupGroup> items;
    Pages pages;
    std::vector<uint16_t> ids;
    bool isStale = false;
};
