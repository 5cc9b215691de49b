/*
 * Connects the LED table and the shift light inputs to the model of the setup being shown. Calling
 * show() with another setup replaces the model, while the same setup only refreshes the inputs and
 * the table. User changes pass mayWrite() first and then run in runGuarded(). The grid gets plain
 * pointers to the model, so it has to be detached before the model is destroyed.
 */
#include "features/leds/led_table_controls.h"

#include "setup/channels/channel_limits.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/windows/run_guarded.h"

namespace {

constexpr double usualFirstLimit = 8000;
constexpr double usualLimitStep = 100;

} // namespace

// Both handlers use `leds`, which exists only while a setup is shown, so `mayWrite` has to return
// false without one.
LEDTableControls::LEDTableControls(wxWindow* parent, std::function<bool()> mayWrite)
    : grid(new qwx::ModelGridAuto(parent, wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      channel(new ChannelPicker(parent, ChannelPicker::WithoutNone)),
      start(new qwx::DoubleEdit(parent, usualFirstLimit)),
      increment(new qwx::DoubleEdit(parent, usualLimitStep)),
      calculateButton(new qwx::Button(parent)) {
    qwx::addHeaderView(*grid);
    grid->setResizeMargin(1);
    grid->setMinimumColumnWidth(48);
    grid->look.setEllipsize(true);
    grid->setSelectionMode(qwx::SelectionMode::CellOrRows);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);

    // The kind of number is a callback, so that it can follow the selected channel.
    for (qwx::DoubleEdit* const edit : {start, increment})
        qwx::setNumberKind(*edit, [this] { return limitKind(channel->selectedChannelItem()); });
    channel->channelChanged.connect(this, [this, mayWrite] {
        if (!mayWrite()) return;
        runGuarded(grid, [this] { leds->setShiftLightSource(channel->selectedChannelItem()); });
    });
    calculateButton->clicked.connect(this, [this, mayWrite] {
        if (!mayWrite()) return;
        // The open cell edit is ended and both fields are validated before their values are read
        // for the calculation.
        grid->endEdit(true);
        start->Validate();
        increment->Validate();
        runGuarded(grid, [this] { leds->calculateShiftLights(start->value(), increment->value()); });
    });
}

/// The grid is deleted after the model, so it must release the model here.
LEDTableControls::~LEDTableControls() {
    grid->endEdit(false);
    grid->setEditorFactory(nullptr);
}

int LEDTableControls::leastGridWidth() const {
    // Measures a sample text in the grid's own font, so the width follows the font.
    return grid->GetTextExtent(L"1 - YELLOW XXXXXXXXXXX: 999999999999999999").x;
}

void LEDTableControls::show(const std::shared_ptr<Setup>& setup) {
    if (setup.get() != shown) replaceModel(setup);
    if (!leds) return;
    channel->setChannelItem(leds->shiftLightSource(), leds->lostShiftLightSource());
    // A field is left as it is when the model has no value for it, which keeps what was typed or
    // the usual value.
    if (const auto first = leds->firstShiftLightLimit()) start->setValue(*first);
    if (const auto step = leds->shiftLightStep()) increment->setValue(*step);
    leds->notifyChanged();
}

void LEDTableControls::replaceModel(const std::shared_ptr<Setup>& setup) {
    // The edit ends while its model still exists, and the grid lets go of the model before the
    // assignment to `leds` destroys it.
    grid->endEdit(false);
    grid->clearSelection();
    grid->setEditorFactory(nullptr);
    grid->setModel(nullptr);
    channel->clearChannel();
    channel->setModel(setup ? setup->part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric)
                            : nullptr);
    // Resets the fields, so that limits from the previous setup don't carry over to one that has
    // none.
    start->setValue(usualFirstLimit);
    increment->setValue(usualLimitStep);

    leds = setup ? std::make_unique<LEDModel>(setup) : nullptr;
    shown = setup.get();
    if (!leds) return;
    grid->setModel(leds.get());
    grid->setEditorFactory(leds.get());
    grid->setCellRenderer(leds->renderer());
    // Makes room for two rows more than the model has: ten LEDs give a height of twelve default
    // rows.
    grid->SetMinSize({leastGridWidth(), (leds->rowCount() + 2) * int(grid->rowAxis().defaultItemSize())});
}
