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

/// The middle of the main window: the pages that the open setup has, and the side bar to choose one.
class ConfigureTab final : public AppPanel {
  public:
    /// `table` must outlive the tab.
    explicit ConfigureTab(wxWindow* parent, std::span<const ConfigurePage> table = configurePages());

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Shows the node on the first page that can show it.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// Shows and focuses the page. Returns false if the page isn't offered.
    bool selectPageByName(const quor::String& key) override;

    /// Shows and focuses the next or the previous page that is offered. After the last one comes the first.
    void turnPage(bool isForward);

    /// Returns the shown page; null if there is none.
    AppPanel* currentPage() const;
    /// Returns the page, and makes it if needed, but doesn't show it. Returns null for an unknown key.
    AppPanel* ensurePage(const quor::String& key);
    bool isOffered(const quor::String& key) const;
    /// Returns false if the window isn't on a page, or if its page isn't offered.
    bool showPageContaining(const wxWindow* window);
    /// Shows or hides a warning sign on the page's icon.
    void setWarning(const quor::String& key, bool isShown);

    ConfigPageSidebar& sidebar() const { return *bar; }
    /// Reserves the size that the pages need, so that tool windows can't take it.
    wxSize GetMinSize() const override { return GetSizer()->GetMinSize(); }

  private:
    std::optional<size_t> find(const quor::String& key) const;
    bool offers(size_t page) const;
    AppPanel& make(size_t page);
    void show(size_t page);
    void showAndFocus(size_t page);
    void showGuarded(size_t page);

    const std::span<const ConfigurePage> table;
    std::vector<AppPanel*> pages; ///< in the table's order; null until made
    qwx::PageContainer* const container;
    ConfigPageSidebar* const bar;
    const DisplayTypeInfo* displayType = nullptr; ///< the type of the last open setup
    std::optional<size_t> current;
};
