/*
 * Presents the conditions of an LED rule as a two-column list: a line of text for the logic and
 * pattern, and a painted cell for the LED states. The text is put together from the logic model
 * and the pattern settings. The state cell is drawn by the shared painter and edited through a
 * picker, whose button hands the condition to the callback that supplies its dialog.
 */
#include "features/leds/led_rule_conditions_model.h"

#include "features/leds/led_item_dialog.h"
#include "features/leds/led_range.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "framework/base/shortest_text.h"
#include "setup/channels/channel_limits.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_traits_renderer.h"

using quor::String;
using quor::translate;

namespace {

/// Returns an empty text if the pattern has no effect.
String patternSummary(const SetupItem& condition) {
    // A lost channel takes precedence over the reference, so its name still shows. With neither,
    // the mode counts as None and the summary is empty.
    const std::optional<LostChannel> lost = lostPatternChannel(condition);
    const String channel = lost ? lostChannelText(lost) : getReferenceName(condition, ledPatternReference);
    const LEDPatternMode mode = channel.empty() ? LEDPatternMode::None : patternModeOf(condition);
    if (mode == LEDPatternMode::BitPattern) return translate("Bit Pattern: %0").arg(channel);
    if (mode != LEDPatternMode::Interpolate) return {};
    const LEDRange range = LEDRange::of(condition);
    const String text = translate("Interpolate %0 [%1...%2]")
                            .arg(channel)
                            .arg(quor::typedNumberText(range.from))
                            .arg(quor::typedNumberText(range.to));
    return condition.getBool(VID_DIRECTION, false) ? text + translate(" RTL") : text;
}

} // namespace

String conditionSummary(const quor::RCPtr<SetupItem>& condition) {
    const LEDRuleLogicModel logic(condition);
    const String pattern = patternSummary(*condition);
    if (pattern.empty()) return logic.summaryText();
    // Logic that is always active adds nothing to a pattern, so it is left out; without a pattern
    // it is shown even then.
    return logic.isAlwaysActive() ? pattern : logic.summaryText() + ", " + pattern;
}

// The painter takes the LED layout once, here. In the body, openStates means the parameter, which
// has been moved from; code that needs the callback has to reach the member, as createStatesPicker
// does.
LEDRuleConditionsModel::LEDRuleConditionsModel(SetupItem& rule, OpenStatesCallback openStates)
    : painter(ledLayoutFor(rule)), openStates(std::move(openStates)) {
    eraseOneName = eraseSeveralName = translate("Remove LED Rule Condition(s)");
    addColumn(translate("Condition"), conditionSummary);

    // The cell's own text stays empty because the painter fills the cell; the description is
    // supplied as the second text.
    Column& state = addColumn(translate("State"), [](const Row&) { return String(); });
    state.secondTextGetter = [this](const Row& condition) { return painter.describe(*condition); };
    state.drawCell = [this](const Row& condition, const quor::FieldTraitsDrawParams& cell) {
        cell.renderer.drawDefault(cell.info);
        painter.draw(*cell.info.dc, cell.info.cell, *condition);
        return true;
    };
    state.editorFactory = [this](const Row& condition, const auto& cell) {
        return createStatesPicker(cell.parent, condition);
    };
    setGroup(rule.getGroup(TID_CONDITION));
}

wxWindow* LEDRuleConditionsModel::createStatesPicker(wxWindow* parent, const Row& condition) {
    auto* const picker = new LEDStatesPicker(parent, condition, wxBORDER_NONE);
    picker->button->clicked.connect(this, [this, condition] {
        // The captured pointer keeps the condition object alive, but it may have left the setup by
        // the time of the click. The callback has to return a dialog, since its result is used at
        // once.
        if (openStates && condition->isValid()) openStates(condition)->bringUp();
    });
    return picker;
}
