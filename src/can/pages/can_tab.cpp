#include "can/pages/can_tab.h"

#include <algorithm>

#include "can/database/import_dbc.h"
#include "can/pages/can_receive_tab.h"
#include "can/pages/can_request_tab.h"
#include "can/pages/can_transmit_tab.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/tabs/tab_control.h"

namespace {

template <class Panel>
AppPanel* makeCanPage(wxWindow* parent) {
    return new Panel(parent);
}

constexpr CanTab::Page canPages[] = {
    {"can_rx", "CAN Receive", makeCanPage<CanReceiveTab>, nullptr},
    {"can_request", "CAN Request", makeCanPage<CanRequestTab>, &DisplayTypeInfo::hasCanRequest},
    {"can_tx", "CAN Transmit", makeCanPage<CanTransmitTab>, &DisplayTypeInfo::hasCanTransmit},
};

} // namespace

CanTab::CanTab(wxWindow* parent) : CanTab(parent, canPages) {}

CanTab::CanTab(wxWindow* parent, std::span<const Page> pages)
    : AppPanel(parent, "CanTab"),
      tabs(new qwx::TabControl(this, qwx::TabControl::Plain | qwx::TabControl::Framed)) {
    for (const Page& page : pages) {
        AppPanel* const panel = panels.emplace_back(page, page.make(tabs)).second;
        tabs->addPage(panel, {.label = quor::translate(page.title),
                              .icon = FindThemedPng(page.name),
                              .closable = false,
                              .id = page.name});
        if (page.isOffered == &DisplayTypeInfo::hasCanRequest) tabs->setPageHidden(panel, true);
    }
    SetSizer(qwx::SizerChain::vertical().add(tabs, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
}

void CanTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    AppPanel::setSetup(newSetup);
    for (const auto& [page, panel] : panels) {
        panel->setSetup(newSetup);
        if (newSetup && page.isOffered)
            tabs->setPageHidden(panel, !(newSetup->getDisplayType().*page.isOffered));
    }
    const auto offered =
        std::ranges::find_if(panels, [this](const auto& each) { return !tabs->isPageHidden(each.second); });
    if (offered != panels.end() && tabs->isPageHidden(tabs->currentPage())) tabs->selectPage(offered->second);
    if (tabs->Show(offered != panels.end())) Layout();
}

bool CanTab::showNode(const quor::RCPtr<SetupNode>& node) {
    for (const auto& [page, panel] : panels) {
        if (tabs->isPageHidden(panel) || !panel->showNode(node)) continue;
        tabs->selectPage(panel);
        return true;
    }
    return false;
}

quor::String CanTab::currentPageName() const {
    const qwx::TabPage current = tabs->currentPage();
    return current.isEmpty() ? quor::String() : tabs->tabDescription(current).id;
}

bool CanTab::selectPageByName(const quor::String& name) {
    for (const auto& [page, panel] : panels)
        if (name == page.name && name != currentPageName() && !tabs->isPageHidden(panel))
            return tabs->selectPage(panel);
    return false;
}

void CanTab::SetFocus() {
    wxWindow* const page = tabs->currentPage().window();
    page ? page->SetFocus() : AppPanel::SetFocus();
}

void CanTab::importDbc(const quor::String& path) {
    for (const auto& [page, panel] : panels) {
        auto* const receive = dynamic_cast<CanReceiveTab*>(panel);
        if (!receive) continue;
        tabs->selectPage(panel);
        return receive->databaseMenu().importDbc(path, ImportDbcMode::Import);
    }
}
