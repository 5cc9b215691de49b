#pragma once

#include <span>
#include <vector>

#include "setup/panels/app_panel.h"

struct DisplayTypeInfo;

namespace qwx {
class TabControl;
}

/// The main window's page "CAN": tabs for what is received, requested and sent, as far as the display can.
class CanTab final : public AppPanel {
  public:
    struct Page {
        const char* name; ///< also that of its icon
        const char* title;
        AppPanel* (*make)(wxWindow* parent);
        /// Null for a page that all displays have.
        bool DisplayTypeInfo::* isOffered;
    };

    explicit CanTab(wxWindow* parent);
    CanTab(wxWindow* parent, std::span<const Page> pages);
    ~CanTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// The first page that shows the node comes to the front.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// False when there is no such page, when it is hidden, and when it is in front already.
    bool selectPageByName(const quor::String& name) override;

    /// The page in front has it, not its tab.
    void SetFocus() override;

    /// Shows the page of what is received, and opens its import for a DBC file.
    void importDbc(const quor::String& path);

  private:
    struct Tab {
        Page page;
        wxWindow* holder;
        AppPanel* panel = nullptr; ///< made when it is first needed
    };

    AppPanel& make(Tab& tab);
    /// Null when there is none.
    Tab* currentTab();

    qwx::TabControl* const control;
    std::vector<Tab> tabs;
    quor::SignalConnection selectionLink;
};
