/*
 * Shows a row of tabs from a table of pages and creates the panel inside a tab only when it is
 * first needed. Selecting a tab, setting the focus, showing a node and importing a DBC file all
 * get their panel from make(), which creates it on the first call. setSetup() hides the tabs whose
 * feature the display type lacks and passes the setup on to the panels that exist. Panels created
 * later fetch the current setup in make().
 */
#include "can/pages/can_tab.h"

#include <algorithm>

#include "can/database/import_dbc.h"
#include "can/pages/can_receive_tab.h"
#include "can/pages/can_request_tab.h"
#include "can/pages/can_transmit_tab.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/tabs/tab_control.h"

namespace {

template <class Panel>
AppPanel* makeCanPage(wxWindow* parent) {
    return new Panel(parent);
}

// The order here is the order of the tabs, and also the order in which showNode() asks the pages
// and setSetup() looks for a replacement page.
constexpr CanTab::Page canPages[] = {
    {"can_rx", "CAN Receive", makeCanPage<CanReceiveTab>, nullptr},
    {"can_request", "CAN Request", makeCanPage<CanRequestTab>, &DisplayTypeInfo::hasCanRequest},
    {"can_tx", "CAN Transmit", makeCanPage<CanTransmitTab>, &DisplayTypeInfo::hasCanTransmit},
};

} // namespace

CanTab::CanTab(wxWindow* parent) : CanTab(parent, canPages) {}

CanTab::CanTab(wxWindow* parent, std::span<const Page> pages)
    : AppPanel(parent, "CanTab"),
      control(new qwx::TabControl(this, qwx::TabControl::Plain | qwx::TabControl::Framed)) {
    constexpr int scrollStep = 10;
    for (const Page& page : pages) {
        auto* const holder = new qwx::ScrolledForm(control); // scrolls if the window is too narrow
        holder->SetScrollRate(scrollStep, 0);
        tabs.push_back({.page = page, .holder = holder});
        control->addPage(holder, {.label = quor::translate(page.title),
                                  .icon = FindThemedPng(page.name),
                                  .closable = false,
                                  .id = page.name});
        // No display type is known yet, so this page stays hidden until setSetup() finds that the
        // display has it.
        if (page.isOffered == &DisplayTypeInfo::hasCanRequest) control->setPageHidden(holder, true);
    }
    selectionLink = control->currentChanged.page.connect(this, [this] {
        if (Tab* const tab = currentTab()) make(*tab);
    });
    // The handler above was connected after the pages had been added, so the first page is made
    // explicitly.
    make(tabs.front());
    SetSizer(qwx::SizerChain::vertical().add(control, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
}

CanTab::~CanTab() {
    selectionLink.disconnect(); // `control` outlives `tabs`, and would emit signals
}

AppPanel& CanTab::make(Tab& tab) {
    if (tab.panel) return *tab.panel;
    tab.panel = tab.page.make(tab.holder);
    // A panel made late has missed the earlier calls of setSetup(), so it gets the current setup
    // here.
    tab.panel->setSetup(getSetup());
    tab.holder->SetSizer(qwx::SizerChain::vertical(0).add(tab.panel, 1, wxEXPAND).build());
    tab.holder->Layout();
    return *tab.panel;
}

CanTab::Tab* CanTab::currentTab() {
    const auto current = std::ranges::find(tabs, control->currentPage().window(), &Tab::holder);
    return current == tabs.end() ? nullptr : &*current;
}

void CanTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    AppPanel::setSetup(newSetup);
    for (const Tab& tab : tabs) {
        if (tab.panel) tab.panel->setSetup(newSetup);
        // Without a setup there is no display type to ask, so the tabs keep their visibility.
        if (newSetup && tab.page.isOffered)
            control->setPageHidden(tab.holder, !(newSetup->getDisplayType().*tab.page.isOffered));
    }
    const auto isHidden = [this](const Tab& tab) { return control->isPageHidden(tab.holder); };
    const auto offered = std::ranges::find_if_not(tabs, isHidden);
    // If CAN Request was selected and the new display lacks it, this moves to CAN Receive, the
    // first tab that isn't hidden.
    if (offered != tabs.end() && control->isPageHidden(control->currentPage()))
        control->selectPage(offered->holder);
    if (control->Show(offered != tabs.end())) Layout();
}

bool CanTab::showNode(const quor::RCPtr<SetupNode>& node) {
    for (Tab& tab : tabs) {
        // Hidden tabs are skipped before make(), so the search creates no panels for them.
        if (control->isPageHidden(tab.holder) || !make(tab).showNode(node)) continue;
        control->selectPage(tab.holder);
        return true;
    }
    return false;
}

quor::String CanTab::currentPageName() const {
    const qwx::TabPage current = control->currentPage();
    return current.isEmpty() ? quor::String() : control->tabDescription(current).id;
}

bool CanTab::selectPageByName(const quor::String& name) {
    for (const Tab& tab : tabs)
        if (name == tab.page.name && name != currentPageName() && !control->isPageHidden(tab.holder))
            return control->selectPage(tab.holder);
    return false;
}

void CanTab::SetFocus() {
    Tab* const tab = currentTab();
    if (tab)
        make(*tab).SetFocus();
    else
        AppPanel::SetFocus();
}

void CanTab::importDbc(const quor::String& path) {
    for (Tab& tab : tabs) {
        // The search may create a page just to learn its type, but it ends at the receive page.
        auto* const receive = dynamic_cast<CanReceiveTab*>(&make(tab));
        if (!receive) continue;
        control->selectPage(tab.holder);
        return receive->databaseMenu().importDbc(path, ImportDbcMode::Import);
    }
}
