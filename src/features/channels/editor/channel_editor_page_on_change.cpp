/*
 * Edits two times and the list of inputs of a channel. The times are typed in seconds and written
 * as 16-bit milliseconds to the items that `onChangeTimeHolders` yields, while reading takes each
 * time from a single item. `refresh` first lets `followSetup` hand the current channel to the
 * inputs and then fills both time fields.
 */
#include "features/channels/editor/channel_editor_page_on_change.h"

#include "features/channels/editor/channel_conversion.h"
#include "features/channels/milliseconds.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"

ChannelEditorPageOnChange::ChannelEditorPageOnChange(wxWindow* parent)
    : ChannelEditorPage(parent),
      revertTimeout(createTimeEdit("revertTimeout", VID_MILLISECS, "Set revert timeout on %0")),
      initialDelay(createTimeEdit("initialDelay", VID_TIME_DELAY_MS, "Set initial delay on %0")) {
    auto form = controls.form();
    controls.addRow(form, "revertTimeoutLabel", revertTimeout);
    controls.addRow(form, "initialDelayLabel", initialDelay);
    auto values = qwx::SizerChain::vertical();
    values.add(form, 0, wxEXPAND)
        .add(controls.divider("inputsLabel"), 0, wxEXPAND)
        .add(inputs.create(this), 1, wxEXPAND);
    inputs.grid().SetMinSize({-1, 96});
    wxSizer* const column =
        controls.sized("splitter/inputs", values.build(), qwx::SplitDirection::Stacked, 120);
    wxSizer* const panes =
        controls.sized("splitter/main", column, qwx::SplitDirection::SideBySide, controls.widthOfColumns(3));
    controls.setContent(
        qwx::SizerChain::vertical().add(controls.divider("divider"), 0, wxEXPAND).add(panes, 1, wxEXPAND));
}

qwx::DoubleEdit* ChannelEditorPageOnChange::createTimeEdit(const char* key, uint16_t vid,
                                                           const char* stepName) {
    qwx::DoubleEdit* const edit = controls.number(key);
    edit->setMinimum(0);
    // The limit is 65.535 s, the longest time whose milliseconds, 65535, still fit the `uint16_t`
    // that is stored.
    edit->setMaximum(UINT16_MAX / 1000.0);
    // The handler keeps the pointer `stepName` and not a copy of the text, so the text must
    // outlive the page, as the literals in the constructor do.
    edit->valueCommitted.connect(this, [=, this](double seconds) {
        write(stepName, [&] {
            for (const auto& item : onChangeTimeHolders(*channelItem()))
                item->changeValueT<uint16_t>(vid, toMilliseconds<uint16_t>(seconds));
        });
    });
    return edit;
}

/// Updates the inputs, as one may have been removed or restored.
void ChannelEditorPageOnChange::followSetup() {
    inputs.setChannel(channelItem() ? channel()->unifiedChannel() : nullptr);
}

void ChannelEditorPageOnChange::refresh() {
    followSetup();
    const auto item = channelItem();
    if (!item) return;
    // An imported channel has its times only in the sensor.
    const auto secondsOf = [&](uint16_t vid) {
        // The channel's own value wins. The sensor is read if the channel item lacks the value and
        // there is a sensor; if the value is missing there too, 0 is shown. A stored 1500 appears
        // as 1.5.
        const auto holder = item->hasValue(vid) || !sensorItem() ? item : sensorItem();
        return holder->getValueOr<uint16_t>(vid, 0) / 1000.0;
    };
    revertTimeout->setValue(secondsOf(VID_MILLISECS));
    initialDelay->setValue(secondsOf(VID_TIME_DELAY_MS));
}
