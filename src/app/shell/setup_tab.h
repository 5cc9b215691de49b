#pragma once

#include <optional>
#include <vector>

#include "app/shell/setup_tab_pages.h"
#include "setup/panels/app_panel.h"

class PageList;

namespace qwx {
class PageContainer;
}

/// The page with the settings of the display as a whole: a list of pages for its type, and beside it the
/// chosen one.
class SetupTab final : public AppPanel {
  public:
    /// `table` must outlive the tab.
    explicit SetupTab(wxWindow* parent, std::span<const SetupTabPage> table = setupTabPages());

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// Shows a page, unless it isn't offered. Returns true for every known key while a setup is open.
    bool selectPageByName(const quor::String& key) override;

    EditCommands* editTarget() override;

  private:
    bool offers(size_t page) const;
    SetupPanel& make(size_t page);
    void show(std::optional<size_t> page);

    const std::span<const SetupTabPage> table;
    std::vector<SetupPanel*> pages; ///< as in the table; null until the page is needed
    PageList* const list;
    qwx::PageContainer* const container;
};
