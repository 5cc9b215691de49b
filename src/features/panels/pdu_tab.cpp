/*
 * Shows the power distribution units of a setup, one at a time, on a single page that all tabs
 * share. Selecting a tab only passes the unit's index to that page. Edits on the page come back
 * through its `changed` signal, which refreshes the icons, as an edit can make a unit used or
 * unused.
 */
#include "features/panels/pdu_tab.h"

#include "features/panels/pdu_tab_page.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/tabs/tab_bar.h"

PduTab::PduTab(wxWindow* parent)
    : AppPanel(parent, "PduTab"),
      usedIcon(FindThemedPng("pdu")),
      unusedIcon(usedIcon.disabled()),
      tabs(new qwx::TabBar(this)),
      page(new PduTabPage(this)) {
    tabs->setOptions(qwx::TabBarOptions::plain());
    tabs->setFramed(true);
    for (uint8_t unit = 0; unit < PduModel::unitCount; ++unit) {
        tabTokens[unit] = std::make_unique<wxBoxSizer>(wxVERTICAL);
        tabs->addTab(
            tabTokens[unit].get(),
            {.label = quor::translate("PDU %0").arg(unit + 1), .icon = unusedIcon, .closable = false});
    }
    tabs->setCurrentTab(0);
    tabs->currentChanged.page.connect(this, [this] {
        // Without a current tab the index is negative, and the cast would turn -1 into unit 255.
        if (tabs->currentIndex() >= 0) page->setPduIndex(uint8_t(tabs->currentIndex()));
    });
    page->changed.connect(this, &PduTab::updateTabIcons);

    auto content = qwx::SizerChain::vertical(2 * qwx::defaultBorder());
    content.add(tabs, 0, wxEXPAND).add(page, 1, wxEXPAND);
    SetSizer(qwx::SizerChain::vertical().add(content, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
}

void PduTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The base class must have the new setup first, because `updateTabIcons` reads it through
    // `getSetup`.
    AppPanel::setSetup(newSetup);
    page->setSetup(newSetup);
    updateTabIcons();
}

/// Focuses the tabs. If the page had the focus, an arrow key would change the unit's mode.
void PduTab::SetFocus() {
    tabs->SetFocus();
}

void PduTab::updateTabIcons() {
    for (uint8_t unit = 0; unit < PduModel::unitCount; ++unit) {
        const qwx::Icon& icon =
            getSetup() && PduModel(*getSetup(), unit).hasCanSources() ? usedIcon : unusedIcon;
        qwx::ClientTabInfo tab = tabs->tabDescription(unit);
        // Leaves a tab alone if its icon is already right.
        if (tab.icon.source() == icon.source()) continue;
        tab.icon = icon;
        tabs->setTabDescription(unit, tab);
    }
}

bool PduTab::showNode(const quor::RCPtr<SetupNode>& node) {
    const UnifiedChannel* const channel =
        getSetup() ? unifiedChannelOfItem(dynamic_cast<SetupItem*>(node.get())) : nullptr;
    // Rejects other channels early, before up to 4 * 8 = 32 outputs are looked up by name.
    if (!channel || getReferenceTid(*channel->item(), RID_SENSOR) != TID_PDU_CONTROL) return false;
    for (uint8_t unit = 0; unit < PduModel::unitCount; ++unit) {
        for (uint8_t output = 0; output < PduModel::outputCount; ++output) {
            if (PduModel(*getSetup(), unit).output(output).ownChannel() != channel) continue;
            tabs->setCurrentTab(unit);
            return true;
        }
    }
    // Reached by a control channel whose name doesn't belong to any unit's output.
    return false;
}
