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

/// Gives every setup its `ScreenGraphics`, and its `Screen` with the pages. Called at program start.
void plugInScreens();

/// All pages of a setup, by their numbers: `setup.part<Screen>()`.
///
/// It follows the setup, whoever changes it: when an update ends, pages have come, gone and taken their new
/// numbers. A page object stays with its item, so hold it by a `GuardedPtr`. Belongs to the setup's thread.
class Screen final : public quor::GuardedObject, private SetupNodeListener, private SetupUpdateListener {
  public:
    /// Empty until `reloadPages`.
    explicit Screen(Setup& setup);
    Screen(const Screen&) = delete;
    ~Screen() override;

    /// A gauge looks different. `pageChanged` follows.
    const quor::Signal<Gauge*> gaugeChanged;
    /// The page of this number looks different, or is another one.
    const quor::Signal<uint16_t> pageChanged;
    /// There are other numbers, or other pages have them.
    const quor::Signal<> pageListChanged;

    Setup& getSetup() const { return setup; }
    /// Null when there is none.
    ScreenPage* page(uint16_t id) const;
    /// In ascending order, without the two pages that users never see: PAGE_ALL_SCREENS and PAGE_FONTS.
    const std::vector<uint16_t>& pageIds() const { return ids; }
    /// Whether there is no such page, or one that can't be moved.
    bool isSpecialPageId(uint16_t id) const;
    /// Whether the item has the number of a page that users can see.
    static bool isValidPageItem(const SetupItem& item);

    /// Makes all page objects anew.
    void reloadPages();
    /// Takes over at once what has changed within an update that is still open.
    void followStore();

    // Each is one undo step, and throws quor::InternalException where a page is missing, special or in the
    // way.
    ScreenPage& createPage(uint16_t id);
    /// Gives a page the number of another one. Those between close the gap, but special pages stay.
    void movePage(uint16_t from, uint16_t to);
    /// Moves pages in front of the target, or to the end when that can't be moved. Special ones are passed
    /// over. Answers the new numbers of the moved pages in ascending order.
    std::vector<uint16_t> movePages(uint16_t target, std::span<const uint16_t> moved);

  private:
    using Pages = std::map<uint16_t, std::shared_ptr<ScreenPage>>;

    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    Pages pagesOfStore();
    /// After embedded fonts have come or gone: gauges know them by their names alone.
    void reloadVectorTexts();
    void renumber(const PageRenumbering& renumbering, const quor::String& stepName);

    Setup& setup;
    const quor::RCPtr<SetupGroup> items;
    Pages pages;
    std::vector<uint16_t> ids;
    bool isStale = false;
};
