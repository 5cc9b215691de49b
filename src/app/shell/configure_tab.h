#pragma once

#include <optional>
#include <vector>

#include <wx/sizer.h>

#include "app/shell/configure_pages.h"
#include "setup/panels/app_panel.h"

class ConfigPageSidebar;

namespace qwx {
class PageContainer;
}

/// The middle of the main window: the pages that the open setup has, and the side bar that chooses one. A
/// page reaches it as its `parentAppPanel`.
///
/// Whatever makes a page throws what the page's constructor throws, and the next request tries again.
class ConfigureTab final : public AppPanel {
  public:
    /// The table outlives the tab.
    explicit ConfigureTab(wxWindow* parent, std::span<const ConfigurePage> table = configurePages());

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Asks the pages that are offered in their order, and makes them for it.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// Gives the page the focus, too. False for one that isn't offered, and nothing is made then.
    bool selectPageByName(const quor::String& key) override;

    /// The next page that is offered, or the previous one; round and round. It gets the focus.
    void turnPage(bool isForward);

    /// Null until the first setup is open or the user has chosen a page.
    AppPanel* currentPage() const;
    /// Makes it if need be, but doesn't show it. Null for an unknown key.
    AppPanel* ensurePage(const quor::String& key);
    bool isOffered(const quor::String& key) const;
    /// False for a window that stands in no page, or in one that isn't offered.
    bool showPageContaining(const wxWindow* window);
    /// A sign on the page's icon.
    void setWarning(const quor::String& key, bool isShown);

    ConfigPageSidebar& sidebar() const { return *bar; }
    /// Tool windows leave the pages what they need.
    wxSize GetMinSize() const override { return GetSizer()->GetMinSize(); }

  private:
    std::optional<size_t> find(const quor::String& key) const;
    bool offers(size_t page) const;
    AppPanel& make(size_t page);
    void show(size_t page);
    void showAndFocus(size_t page);
    void showGuarded(size_t page);

    const std::span<const ConfigurePage> table;
    std::vector<AppPanel*> pages; ///< as in the table; null until they are made
    qwx::PageContainer* const container;
    ConfigPageSidebar* const bar;
    const DisplayTypeInfo* displayType = nullptr; ///< of the last setup that was open
    std::optional<size_t> current;
};
