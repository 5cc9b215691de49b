#pragma once

#include <span>
#include <vector>

#include "setup/panels/app_panel.h"

struct DisplayTypeInfo;

namespace qwx {
class TabControl;
}

/// The page "CAN" of the main window. It has tabs for received signals, requests and sent messages. Tabs that
/// the display doesn't support are hidden.
class CanTab final : public AppPanel {
  public:
    struct Page {
        const char* name; ///< also the name of its icon
        const char* title;
        AppPanel* (*make)(wxWindow* parent);
        /// The display's property that the page needs. Null if all displays have the page.
        bool DisplayTypeInfo::* isOffered;
    };

    explicit CanTab(wxWindow* parent);
    CanTab(wxWindow* parent, std::span<const Page> pages);
    ~CanTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects the first page that can show the node.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    quor::String currentPageName() const override;
    /// Returns false if there is no such page, if it is hidden, or if it is selected already.
    bool selectPageByName(const quor::String& name) override;

    /// Sets the focus to the selected page, and not to its tab.
    void SetFocus() override;

    /// Selects the page "CAN Receive", and opens the import dialog for a DBC file.
    void importDbc(const quor::String& path);

  private:
    struct Tab {
        Page page;
        wxWindow* holder;
        AppPanel* panel = nullptr; ///< null until the page is first needed
    };

    AppPanel& make(Tab& tab);
    /// Returns the selected tab; null if there is none.
    Tab* currentTab();

    qwx::TabControl* const control;
    std::vector<Tab> tabs;
    quor::SignalConnection selectionLink;
};
