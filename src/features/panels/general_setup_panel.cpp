/*
 * Edits two anti-aliasing answers and the channel that controls the performance HUD. The answers
 * are values of the PAGE_ALL_SCREENS page, while the channel is an input held by EventManagerItem.
 * A change in a control goes through write() as a named step, and showValues() reads the same
 * places back into the controls. offer() shows or hides the two sections to suit the display type.
 */
#include "features/panels/general_setup_panel.h"

#include "features/panels/event_manager_item.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/properties/choice_policies.h"

using quor::YesNoDefault;
using qwx::SizerChain;

namespace {

constexpr auto hudInput = EventManagerItem::Input::PerformanceHud;

// An optional byte becomes one of three answers: a missing page or value gives Default, 0 gives
// No, and another number, such as 1 or 2, gives Yes.
YesNoDefault readSmoothing(const Setup& setup, uint16_t vid) {
    const quor::RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    const std::optional<uint8_t> stored = page ? page->getValueTP<uint8_t>(vid) : std::nullopt;
    if (!stored) return YesNoDefault::Default;
    return *stored ? YesNoDefault::Yes : YesNoDefault::No;
}

void writeSmoothing(Setup& setup, uint16_t vid, YesNoDefault answer) {
    const quor::RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!page) return;
    // Default is stored by having no value at all, which readSmoothing() turns back into Default.
    // Yes and No are stored as 1 and 0.
    if (answer == YesNoDefault::Default)
        page->deleteValue(vid);
    else
        page->changeValueT<uint8_t>(vid, answer == YesNoDefault::Yes);
}

} // namespace

GeneralSetupPanel::GeneralSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "GeneralSetupPanel"),
      smoothsShapes(createChoice("enableAA", VID_ENABLE_AA_SHAPE, "Set global anti-aliasing setting")),
      smoothsFonts(createChoice("enableAAFont", VID_ENABLE_AA_FONT, "Set global font anti-aliasing setup")),
      hudLevel(createPicker("channelPerformanceHud", switchChannels)) {
    hudLevel->channelChanged.connect(this, [this] {
        write(quor::translate("Change performance HUD control setup"), [this](Setup& setup) {
            const EventManagerItem manager(setup);
            manager.setInput(hudInput, chosenItem(*hudLevel, manager.input(hudInput)));
        });
    });

    auto choices = SizerChain::flex(0, 2);
    controls.addRow(choices, "enableAALabel", smoothsShapes);
    controls.addRow(choices, "enableAAFontLabel", smoothsFonts);
    // The heading and its rows share one sizer that is kept as a member, so that offer() can hide
    // them together.
    renderingSection =
        SizerChain::vertical().add(controls.divider("renderingDiv"), 0, wxEXPAND).add(choices).build();
    hudSection = SizerChain::vertical()
                     .add(controls.divider("performanceHudDiv"), 0, wxEXPAND)
                     .add(hudLevel, 0, wxEXPAND)
                     .build();
    auto page = SizerChain::vertical(2 * qwx::defaultBorder());
    controls.setContent(page.add(renderingSection, 0, wxEXPAND).add(hudSection, 0, wxEXPAND));
}

GeneralSetupPanel::Choice* GeneralSetupPanel::createChoice(const char* key, uint16_t vid,
                                                           const char* stepName) {
    auto* const choice = controls.make<Choice>(key);
    choice->InvalidateBestSize(); // the toolkit has measured the box without its items
    // The handler runs after this method has returned, so it copies vid and the pointer stepName.
    // The text itself isn't copied and has to live as long as the control, as string literals do.
    choice->valueChanged.connect(this, [this, vid, stepName](YesNoDefault answer) {
        // This function captures by reference, so it's only valid while the handler runs.
        write(quor::translate(stepName), [&](Setup& setup) { writeSmoothing(setup, vid, answer); });
    });
    return choice;
}

/// Returns the node of the whole setup, as the settings are stored in a page and in a channel.
quor::RCPtr<SetupNode> GeneralSetupPanel::findNode(Setup& setup) {
    return setup.getInfoItem();
}

// Uses the two sizers, which are null until the end of the constructor.
void GeneralSetupPanel::offer(const DisplayTypeInfo& display) {
    renderingSection->ShowItems(display.antiAliasingOptions.canBeAvailable());
    hudSection->ShowItems(display.performanceHud.canBeAvailable());
}

bool GeneralSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    return getSetup() && EventManagerItem(*getSetup()).hasInputNode(node, uint16_t(hudInput));
}

void GeneralSetupPanel::showValues(Setup& setup) {
    smoothsShapes->selectValue(readSmoothing(setup, VID_ENABLE_AA_SHAPE));
    smoothsFonts->selectValue(readSmoothing(setup, VID_ENABLE_AA_FONT));
    hudLevel->setReferenceOf(EventManagerItem(setup).item(), uint16_t(hudInput));
}
