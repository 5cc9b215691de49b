/*
 * Builds and updates what pages for triggered channels share: the values of the derived page above
 * a selector of triggers for each effect. The derived constructor has to call `layOut` before the
 * first `refresh`, which uses the heading made there. `refresh` has the derived page fill its
 * values, then `followSetup` points the selectors to the current channel.
 */
#include "features/channels/editor/channel_editor_page_triggered.h"

#include "framework/services/help_ids.h"
#include "setup/panels/app_panel.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/hyperlink.h"

using qwx::SizerChain;

ChannelEditorPageTriggered::ChannelEditorPageTriggered(wxWindow* parent, const char* helpGroup)
    : ChannelEditorPage(parent), controls(this, helpGroup) {}

void ChannelEditorPageTriggered::layOut(SizerChain& values, std::initializer_list<Trigger> triggers) {
    triggersHeading = controls.divider("triggersDiv");
    auto rows = controls.form();
    for (const Trigger& trigger : triggers) {
        qwx::Label* const caption = controls.label(trigger.labelKey);
        rows.add(caption, 0, wxALIGN_CENTRE_VERTICAL);
        // `selectors` is a `std::list`, so adding another selector does not move those that were
        // already created.
        rows.add(selectors.emplace_back().create(this, trigger.effect, caption), 0, wxEXPAND);
    }
    auto content = SizerChain::vertical();
    content.add(controls.divider("divider"), 0, wxEXPAND).add(values);
    controls.setContent(content.add(triggersHeading, 0, wxEXPAND).add(rows, 0, wxEXPAND));
}

SizerChain ChannelEditorPageTriggered::createEventsLink() {
    auto* const link =
        controls.make<qwx::Hyperlink>("eventsLink", quor::helpId(controls.keyOf("eventsLink")).title);
    link->clicked.connect(this, [this] {
        // Climbs from the nearest panel to its parents until one can select the page. If none can,
        // the loop ends at null and the click has no effect.
        AppPanel* panel = findAppPanel(this);
        while (panel && !panel->selectPageByName("events")) panel = panel->parentAppPanel();
    });
    auto row = SizerChain::horizontal();
    row.add(controls.make<qwx::ImageWidget>("info", FindThemedPng("info")), 0, wxALIGN_CENTRE_VERTICAL);
    row.add(link, 0, wxALIGN_CENTRE_VERTICAL);
    return row;
}

void ChannelEditorPageTriggered::refresh() {
    const bool hasChannel = bool(sensorItem());
    if (hasChannel) showValues();
    triggersHeading->Show(hasChannel);
    followSetup();
}

void ChannelEditorPageTriggered::followSetup() {
    for (TriggerSelectorUI& selector : selectors) selector.setTarget(channelItem() ? channel() : nullptr);
    // Controls that were shown or hidden take their new places only when the sizer is laid out
    // again.
    Layout();
}
