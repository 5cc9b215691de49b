/*
 * Presents a setup's LEDs as a table with one row for each LED that the layout lets the user edit
 * there, and offers the same values as properties. The layout decides which columns exist and
 * which cells can be edited. Cells and properties share their getters and setters; the setters
 * ignore changes that the layout forbids and wrap the others in undo steps. Drive channels, flash
 * channels and colours are stored in the LED gauge, while the limits of shift lights go through
 * alarms that share one source channel. That source is remembered here for the time when no shift
 * light refers to it.
 */
#include "features/leds/led_model.h"

#include <cmath>

#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_cell_editor.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/grid/gradient_cell_renderer.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::String;
using quor::translate;

namespace {

/// The texts of the properties, in the order of the columns' ids.
constexpr struct {
    const char* name;
    const char* label;
    const char* description;
} ledPropertyTexts[] = {{"led", "LED", "LED identifier"},
                        {"channel", "Channel", "LED drive channel"},
                        {"colour", "Colour", "LED colour"},
                        {"limit", "Limit", "Limit"},
                        {"flash_channel", "Flash Channel", "LED flash channel"}};

/// True for a row that switches all LEDs. It has no colour, and can't flash.
bool switchesAll(const DisplayLED& led) {
    return led.role != DisplayLED::Role::Single;
}

/// Returns the default colour of a shift light. `share` is its position in the row, up to 1.
uint16_t usualShiftColour(double share) {
    enum : uint16_t { Red = 1, Green = 2, Orange = 4, Cyan = 7 };
    // With eight lights, places 1 to 3 are red (up to 0.375), 4 and 5 orange (0.5 and 0.625), 6
    // and 7 green (0.75 and 0.875), and the last one is cyan.
    return share < 0.5 ? Red : share < 0.75 ? Orange : share < 1 ? Green : Cyan;
}

/// Returns the limit, or nothing for an empty field.
std::optional<double> enteredLimit(double number) {
    // Number fields deliver NaN when they are empty, and this keeps it from being stored as a
    // limit.
    return std::isnan(number) ? std::nullopt : std::optional(number);
}

} // namespace

// The later initialisers use the member `setup`, as the parameter is empty after the move.
LEDModel::LEDModel(std::shared_ptr<Setup> shown)
    : setup(std::move(shown)),
      undoTarget(*setup),
      leds(setup->part<LEDSetup>()),
      colours(std::make_shared<LEDColourModel>(layout())) {
    traits().closeAfterEdit = true;
    Column& name = addColumn(LedColumn, "LED");
    name.textGetter = [](const DisplayLED& led) { return led.name.text(); };
    name.secondTextGetter = [](const DisplayLED& led) { return led.description.text(); };
    // Replaces the flags set by addColumn(), which would make the cell editable.
    name.flagsGetter = [](const DisplayLED&) { return quor::ModelFlag::ReadOnlyCell; };
    // A monochrome layout shows limits alone. Others have channels and colours, and between them
    // either limits, if there are shift lights, or flash channels, if the layout has references
    // for them.
    if (layout().isMonochrome) {
        addLimitColumn();
    } else {
        addChannelColumn(ChannelColumn, "Channel");
        if (!layout().shift_lights.empty())
            addLimitColumn();
        else if (layout().flashReferenceBase)
            addChannelColumn(FlashChannelColumn, "Flash Channel");
        addColourColumn();
    }
    // Rows follow the order of `grid_editable`, so a row number isn't an LED's index. Use
    // `led.index` to reach stored data.
    for (const uint8_t led : layout().grid_editable) append(layout().items.at(led));
}

// ---- Columns

bool LEDModel::isEditable(const DisplayLED& led, ColumnId column) const {
    switch (column) {
        case ChannelColumn:
            return !layout().hasCanChannels;
        case ColourColumn:
            // A colour that the LED or the whole layout prescribes can't be chosen.
            return !switchesAll(led) && !led.fixedColour && !layout().defaultColour;
        case LimitColumn: {
            const Item gauge = leds.ledGauge();
            // An existing limit can be changed at any time. A new one needs a gauge whose drive
            // reference is still unused, so that it doesn't displace a channel chosen for this
            // LED.
            return leds.shiftLightLimit(led.index) ||
                   (gauge && !gauge->findReferenceItem(LEDSetup::driveReference(led)));
        }
        case FlashChannelColumn:
            return !switchesAll(led) && layout().flashReferenceBase && !layout().hasCanChannels;
        default:
            return true;
    }
}

LEDModel::Column& LEDModel::addColumn(ColumnId id, const char* title) {
    using namespace quor::ModelFlag;
    Column& column = traits().columns.emplace_back();
    column.columnId = id;
    column.text = translate(title);
    // Captures the id, not the column. Cells that can't be edited can still be selected, so their
    // rows stay usable.
    column.flagsGetter = [this, id](const DisplayLED& led) {
        return isEditable(led, id) ? OrdinaryCell : Selectable | Greyed;
    };
    return column;
}

void LEDModel::addChannelColumn(ColumnId id, const char* title) {
    Column& column = addColumn(id, title);
    column.textGetter = [this, id](const DisplayLED& led) {
        const Item shown = channelIn(led, id), gauge = leds.ledGauge();
        // Names the missing source, as users don't know the shift light's own channel.
        if (const Item limited = id == ChannelColumn ? leds.ledAlarmChannel(led.index) : nullptr)
            if (const std::optional<LostChannel> lost = findLostChannel(*limited, RID_INPUT))
                return lostChannelText(lost);
        // Without a gauge there is no reference that could be lost, so the cell is empty.
        if (shown || !gauge) return shown ? shown->getString(VID_NAME) : String();
        return lostChannelText(findLostChannel(*gauge, referenceOf(led, id)));
    };
    column.editorFactory = [this, id](const DisplayLED& led, const auto& cell) {
        return createChannelEdit(
            cell, *setup, channelIn(led, id),
            [this, id, led](const Item& chosen) { setChannelIn(led, id, chosen); },
            {.filter = FilterWord::Outputs,
             .lost = InputChannel::ofReference(leds.ledGauge(), referenceOf(led, id)).lost});
    };
}

void LEDModel::addLimitColumn() {
    Column& column = addColumn(LimitColumn, "Limit");
    column.textGetter = [this](const DisplayLED& led) {
        const std::optional<double> limit = leds.shiftLightLimit(led.index);
        // The unit comes from the source channel, as a limit is stored as a plain number.
        return limit ? textWithUnit(*limit, limitKind(shiftLightSource())) : String();
    };
    column.editorFactory = [this](const DisplayLED& led, const auto& cell) {
        wxWindow* const edit = quor::createDoubleEdit(
            cell, leds.shiftLightLimit(led.index).value_or(0),
            [this, led](double limit) { setShiftLightLimit(led, enteredLimit(limit)); },
            [this] { return limitKind(shiftLightSource()); });
        // Clearing the field is the way to remove a limit; enteredLimit() turns it into a missing
        // value.
        dynamic_cast<qwx::DoubleEdit&>(*edit).setAllowEmpty(true);
        return edit;
    };
}

void LEDModel::addColourColumn() {
    Column& column = addColumn(ColourColumn, "Colour");
    column.textGetter = [this](const DisplayLED& led) {
        return switchesAll(led) ? String() : colours->entryOfCode(colour(led)).name;
    };
    column.editorFactory = [this](const DisplayLED& led, const auto& cell) -> wxWindow* {
        qwx::ModelComboBox* const box = colours->createComboBox(cell.parent, colour(led), true);
        const quor::CellWriter<uint16_t> writer(cell, colour(led),
                                                [this, led](uint16_t code) { setColour(led, code); });
        // The signal's handler shares ownership of the colour list, so the list exists as long as
        // the handler does.
        box->indexSignal.connect([writer, list = colours](const quor::ModelIndex& chosen) {
            if (list->isValid(chosen)) writer.write(list->rowAt(chosen).code);
        });
        qwx::endEditWhenConfirmed(*box);
        return box;
    };
}

quor::RCPtr<qwx::IGridCellRenderer> LEDModel::renderer() const {
    // The renderer can outlive the model, so it holds a guarded pointer and draws no swatch once
    // the model is gone.
    const auto swatchOf = [model = quor::GuardedPtr<const LEDModel>(this)](
                              const qwx::GridCellRenderInfo& cell) -> std::optional<qwx::Gradient> {
        const Column* const column = model ? model->traits().columnAt(cell.column) : nullptr;
        if (!column || column->columnId != ColourColumn || !model->isValid(cell.index())) return {};
        const DisplayLED& led = model->rowAt(cell.index());
        if (switchesAll(led)) return {};
        // Goes from the colour's code to its row in the colour list, and from there to the swatch.
        return model->colours->swatchOfRow(model->colours->indexOfCode(model->colour(led)).row());
    };
    return new qwx::GradientGridCellRenderer(swatchOf);
}

// Relies on the setters to skip what can't be edited, so it can be called for any cell.
void LEDModel::emptyCell(const DisplayLED& led, ColumnId column) {
    switch (column) {
        case ColourColumn:
            return setColour(led, 0); // the colour of a new LED
        case LimitColumn:
            return setShiftLightLimit(led, std::nullopt);
        case ChannelColumn:
        case FlashChannelColumn:
            return setChannelIn(led, column, nullptr);
        case LedColumn:
            // The name belongs to the layout, not to the setup.
            return;
    }
}

bool LEDModel::eraseSelection(const quor::ModelSelection& selection) {
    // Acts on whole rows, which have a negative column. For a selection of single cells it changes
    // nothing and returns false.
    if (selection.isEmpty() || selection.first().column() >= 0) return false;
    // Puts the changes of all selected rows and columns into one step, so that a single undo
    // brings them back.
    runAsStep(*setup, translate("Clear LEDs"), [&] {
        for (const int row : selection.rows())
            for (const Column& column : traits().columns)
                emptyCell(rowAt({row, 0}), ColumnId(column.columnId));
    });
    return true;
}

// ---- Properties

void LEDModel::defineProperties(Properties& set, const Item& ledItem) {
    // The position of an LED's item in its group is also its index in the layout, as in ledItem().
    // An item outside a group of matching size makes at() throw.
    const DisplayLED& led = layout().items.at(size_t(ledItem->indexInGroup()));
    for (const Column& column : traits().columns) {
        const auto id = ColumnId(column.columnId);
        // Checked whenever the property is asked, since a limit becomes editable or not as
        // channels are assigned.
        addProperty(set, led, id)->setEnabledWhen([this, led, id] { return isEditable(led, id); });
    }
}

quor::RCPtr<quor::Property> LEDModel::addProperty(Properties& set, const DisplayLED& led, ColumnId column) {
    const auto& texts = ledPropertyTexts[column];
    const auto info = std::make_shared<PropInfo>(
        quor::PropertyDescription(texts.name, translate(texts.label), translate(texts.description)),
        PropCategory{translate("LED Properties"), "led_properties", {}});
    // Binds a getter and a setter to this model. The lambdas passed to it copy the LED, as
    // properties live longer than this call.
    const auto add = [&](auto get, auto put, const auto& policy) {
        return set.addAccessorProperty(quor::objectAccessor(this, get, put), policy, info);
    };
    if (column == LedColumn)
        return add([led] { return led.name.text(); }, nullptr, quor::ReadOnlyStringPolicy());
    if (column == ColourColumn)
        return add([this, led] { return colour(led); }, [this, led](uint16_t code) { setColour(led, code); },
                   LEDColourPropertyPolicy(colours));
    if (column == LimitColumn) {
        quor::RealPropertyPolicy numberOrNone;
        numberOrNone.allowsEmpty = true;
        numberOrNone.kind = [this] { return limitKind(shiftLightSource()); };
        // NaN stands for a missing limit in both directions, so that an empty field isn't confused
        // with a limit of 0.
        return add([this, led] { return leds.shiftLightLimit(led.index).value_or(NAN); },
                   [this, led](double limit) { setShiftLightLimit(led, enteredLimit(limit)); }, numberOrNone);
    }
    using Channel = InputChannelPolicy::Value;
    return add(
        [this, led, column] { return Channel::ofReference(leds.ledGauge(), referenceOf(led, column)); },
        [this, led, column](const Channel& chosen) {
            // An empty choice clears the reference.
            setChannelIn(led, column, chosen ? chosen->item() : nullptr);
        },
        InputChannelPolicy(*setup));
}

// ---- Single LEDs

LEDModel::Item LEDModel::ledItem(const DisplayLED& led) const {
    // The gauge is missing in some setups. Callers have to expect null here and from channelIn().
    const Item gauge = leds.ledGauge();
    return gauge ? gauge->itemAt(TID_GROUP, led.index) : nullptr;
}

uint16_t LEDModel::referenceOf(const DisplayLED& led, ColumnId column) const {
    if (column == ChannelColumn) return LEDSetup::driveReference(led);
    // 0 means that the layout has no flash references. Otherwise each LED has its own: with a base
    // of 100, the LED with index 3 uses 103.
    return layout().flashReferenceBase ? uint16_t(layout().flashReferenceBase + led.index) : 0;
}

LEDModel::Item LEDModel::channelIn(const DisplayLED& led, ColumnId column) const {
    const Item gauge = leds.ledGauge();
    // A reference of 0 doesn't exist and is never looked up.
    return gauge && referenceOf(led, column) ? gauge->getReference(referenceOf(led, column)) : nullptr;
}

void LEDModel::setChannelIn(const DisplayLED& led, ColumnId column, const Item& channel) {
    const Item gauge = leds.ledGauge();
    // Returns before the undo scope is opened, so a refused change leaves no empty step. A null
    // `channel` isn't refused: it clears the reference.
    if (!gauge || !isEditable(led, column)) return;
    const char* const name = column == ChannelColumn ? "Set LED %0 channel" : "Set LED %0 flash channel";
    const SetupUndoScope scope(*setup, translate(name).arg(led.name.text()));
    gauge->setReference(referenceOf(led, column), channel);
}

LEDModel::Item LEDModel::channel(const DisplayLED& led) const {
    return channelIn(led, ChannelColumn);
}

void LEDModel::setChannel(const DisplayLED& led, const Item& channel) {
    setChannelIn(led, ChannelColumn, channel);
}

void LEDModel::setFlashChannel(const DisplayLED& led, const Item& channel) {
    setChannelIn(led, FlashChannelColumn, channel);
}

uint16_t LEDModel::colour(const DisplayLED& led) const {
    const Item item = ledItem(led);
    // 0 stands for a missing gauge, a missing item and a colour that was never stored.
    return item ? item->getValueOr<uint16_t>(layout().colourVid, 0) : 0;
}

void LEDModel::setColour(const DisplayLED& led, uint16_t code) {
    const Item item = ledItem(led);
    // Rows that switch all LEDs and LEDs with a prescribed colour are left alone, so callers can
    // pass any LED.
    if (!item || !isEditable(led, ColourColumn)) return;
    const SetupUndoScope scope(*setup, translate("Set LED %0 colour").arg(led.name.text()));
    item->changeValueT<uint16_t>(layout().colourVid, code);
}

// ---- All LEDs

uint8_t LEDModel::brightness(uint16_t vid, uint8_t withoutGauge) const {
    // Rule-based LEDs have a gauge of their own, and the brightness is read from the one in use.
    const Item gauge = leds.isRuleBased() ? leds.ruleLedGauge() : leds.ledGauge();
    if (!gauge) return withoutGauge;
    const double level = gauge->getValueOr<double>(vid, 0);
    // Limits the stored number before the cast, as converting a double beyond the range of
    // `uint8_t` is undefined. 300 becomes 255; negative numbers and NaN become 0.
    return level > 0 ? uint8_t(std::min<double>(level, UINT8_MAX)) : 0;
}

void LEDModel::setBrightness(uint16_t vid, uint8_t level, const char* stepName) {
    const SetupUndoScope scope(*setup, translate(stepName));
    // Writes to both gauges, so that the brightness stays the same when the LEDs change between
    // rules and direct channels.
    for (const Item& gauge : {leds.ledGauge(), leds.ruleLedGauge()})
        if (gauge) gauge->changeValueT<double>(vid, level);
}

bool LEDModel::canEditBrightnessChannel() const {
    // A layout with a brightness signal of its own leaves no channel to choose, even if the
    // display has a reference for it.
    return setup->getDisplayType().variableLEDBrightnessRID && !layout().brightnessSignal;
}

void LEDModel::setBrightnessChannel(const Item& channel) {
    const Item manager = setup->getEventManagerItem();
    if (!manager || !canEditBrightnessChannel()) return;
    const SetupUndoScope scope(*setup, translate("Set Brightness Channel"));
    setDirectInput(*manager, setup->getDisplayType().variableLEDBrightnessRID, channel);
}

uint16_t LEDModel::flashRate() const {
    const Item gauge = leds.ledGauge();
    return gauge && hasFlashRate() ? uint16_t(gauge->getInteger(layout().flashRateVid)) : 0;
}

void LEDModel::setFlashRate(uint16_t rate) {
    const Item gauge = leds.ledGauge();
    // Setting the present rate again makes no undo step.
    if (!gauge || !hasFlashRate() || rate == flashRate()) return;
    const SetupUndoScope scope(*setup, translate("Set LED gauge flash rate"));
    gauge->setInteger(layout().flashRateVid, rate);
}

// ---- Shift lights

LEDModel::Item LEDModel::shiftLightSource() const {
    // An existing shift light decides, even if its channel is lost: the result is null then, and
    // no other channel is suggested.
    if (const Item light = leds.firstShiftLight()) return light->getReference(RID_INPUT);
    // Used while no shift light has a limit. The channel can have been removed from the setup
    // since it was chosen.
    if (chosenSource && chosenSource->isValid()) return chosenSource;
    // The last resort is a numeric engine speed channel, under either spelling of its name.
    for (const char* const name : {"EngineSpeed", "Engine Speed"})
        if (UnifiedChannel* const found =
                setup->part<UnifiedChannelModel>().findChannel(name, ChannelFlag::Numeric))
            return found->firstMatching(ChannelFlag::Numeric)->item();
    return nullptr;
}

std::optional<LostChannel> LEDModel::lostShiftLightSource() const {
    // Without shift lights nothing refers to a source, so none can be lost.
    const Item light = leds.firstShiftLight();
    return light ? findLostChannel(*light, RID_INPUT) : std::nullopt;
}

void LEDModel::setShiftLightSource(const Item& channel) {
    if (!channel) return;
    runAsStep(*setup, translate("Set shift light source"), [&] { leds.setShiftLightChannel(channel); });
    // Kept in addition to the setup's own references, which disappear with the last limit.
    chosenSource = channel;
}

void LEDModel::requireShiftLightSource() const {
    if (!shiftLightSource())
        throw quor::Exception(translate("Choose the channel of the shift lights first."));
}

void LEDModel::setShiftLightLimit(const DisplayLED& led, std::optional<double> limit) {
    if (!isEditable(led, LimitColumn)) return;
    // Remembers the source before the alarm changes. Removing the last limit also removes the
    // reference from which shiftLightSource() reads it.
    chosenSource = shiftLightSource();
    // Throws before the step begins, so nothing is changed. Removing a limit needs no source.
    if (limit) requireShiftLightSource();
    runAsStep(*setup, translate("Set shift light limit"),
              [&] { leds.setShiftLightAlarm(led, limit.value_or(0), limit ? chosenSource : nullptr); });
}

std::optional<double> LEDModel::limitOfShiftLight(size_t place) const {
    const std::vector<uint8_t>& lights = layout().shift_lights;
    // `place` counts along the row of shift lights and is translated into an LED's index here.
    // Places beyond the row have no limit.
    return place < lights.size() ? leds.shiftLightLimit(lights[place]) : std::nullopt;
}

std::optional<double> LEDModel::shiftLightStep() const {
    const std::optional<double> first = limitOfShiftLight(0), second = limitOfShiftLight(1);
    // Takes the first two lights as typical for the row: limits of 6000 and 6250 give a step of
    // 250. If either is missing, there is no step.
    return first && second ? std::optional(*second - *first) : std::nullopt;
}

void LEDModel::calculateShiftLights(double first, double step) {
    // Checked before the step is begun, so a missing source leaves limits and colours as they
    // were.
    requireShiftLightSource();
    runAsStep(*setup, translate("Calculate shift lights"), [&] {
        leds.populateShiftLights(first, step, shiftLightSource());
        const std::vector<uint8_t>& lights = layout().shift_lights;
        for (size_t place = 0; place < lights.size(); ++place) {
            const DisplayLED& led = layout().items.at(lights[place]);
            const bool isFromChannel =
                layout().has_direct_drive_colour && colour(led) == layout().direct_drive_colour;
            // Replaces a colour only if the light is off or takes its colour from its channel, so
            // colours that the user has chosen survive a new calculation.
            if (colour(led) == layout().offColour || isFromChannel)
                setColour(led, usualShiftColour(double(place + 1) / double(lights.size())));
        }
    });
}
