#pragma once

#include <optional>
#include <vector>

#include "app/shell/setup_tab_pages.h"
#include "setup/panels/app_panel.h"

class PageList;

namespace qwx {
class PageContainer;
}

/// The page with the settings of the display as a whole. It has a list of the pages that the display's type
/// offers, and shows the chosen page beside the list.
class SetupTab final : public AppPanel {
  public:
    /// `table` must outlive the tab.
    explicit SetupTab(wxWindow* parent, std::span<const SetupTabPage> table = setupTabPages());

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// Shows a page if it is offered. Returns false if the key is unknown or no setup is open.
    bool selectPageByName(const quor::String& key) override;

    EditCommands* editTarget() override;

  private:
    bool offers(size_t page) const;
    SetupPanel& make(size_t page);
    void show(std::optional<size_t> page);

    const std::span<const SetupTabPage> table;
    std::vector<SetupPanel*> pages; ///< in the table's order; null until needed
    PageList* const list;
    qwx::PageContainer* const container;
};
