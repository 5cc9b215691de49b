/*
 * Builds the LED page and connects its controls with the LEDModel that the table controls hold for
 * the current setup. Edits travel through write(), which checks for permission and runs the change
 * guarded. The other way, update() hands the setup to the table first and then fills the controls
 * from the table's model. Which sections are visible depends on the display type, so that is
 * worked out once for each new setup, while the choice between table and rules is made at every
 * update.
 */
#include "features/leds/led_setup_panel.h"

#include "features/leds/led_rules_setup.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/item_form.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/layout/page_container_sizer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using quor::withHelpId;
using qwx::Label;
using qwx::LabelDivider;
using qwx::SizerChain;

namespace {

constexpr int brightestLedLevel = 11;
constexpr int inMiddleOfRow = wxALIGN_CENTRE_VERTICAL;

} // namespace

// Members are initialised in the order of the header. tablePage has to precede the table, the form
// and the flash rate, which are created as its children. The form's callback looks up the model at
// each call, so it follows a change of setup.
LEDSetupPanel::LEDSetupPanel(wxWindow* parent)
    : SetupPanel(parent),
      brightnessChannel(withHelpId("LEDSetupPanel/brightnessChannel", new ChannelPicker(this))),
      brightnessUnits(new KeptUnitsLabel(this)),
      minBrightness(
          withHelpId("LEDSetupPanel/brightnessMin", new qwx::SpinBox(this, 0, brightestLedLevel, 1))),
      maxBrightness(
          withHelpId("LEDSetupPanel/brightnessMax", new qwx::SpinBox(this, 0, brightestLedLevel, 7))),
      canMessages(new Label(this)),
      useRules(new qwx::CheckBox(this, translate("Use Rule Based Setup"))),
      tablePage(new qwx::Panel(this)),
      table(tablePage, [this] { return mayWrite(); }),
      form(new ItemForm(
          tablePage,
          [this](Properties& set, const ItemForm::Item& led) { table.model()->defineProperties(set, led); })),
      flashRate(withHelpId("LEDSetupPanel/flashChannel", new qwx::UIntEdit(tablePage))),
      rulesPage(withHelpId("LEDSetupPanel/ledRulesSetup", new LEDRulesSetup(this))) {
    // The range matches the cast to uint16_t in connectControls, so no rate is cut off there.
    flashRate->setRange(0, UINT16_MAX);
    // The keyboard goes from the grid to the form and then to the flash rate, whatever the order
    // of creation.
    form->MoveAfterInTabOrder(table.grid);
    flashRate->MoveAfterInTabOrder(form);
    layOutTablePage();
    layOut();
    connectControls();
    // Comes after layOutTablePage, which registers the splitter's setting; before that, there
    // would be nothing to load into.
    settings.loadFromApp();
}

LEDSetupPanel::~LEDSetupPanel() {
    // The base class deletes the child windows after the members of this class are gone. A
    // selection change during that time must not reach showSelection.
    table.grid->selectionChanged.disconnect(this);
    settings.saveToApp();
}

// ---- The windows

void LEDSetupPanel::layOut() {
    sections.brightnessHeading = withHelpId("LEDSetupPanel/brightnessDiv", new LabelDivider(this));
    // The label is kept apart from its row, because showSections disables it on its own but hides
    // the row as a whole.
    sections.brightnessChannelLabel = withHelpId("LEDSetupPanel/brightnessChannelLabel", new Label(this));
    sections.brightnessChannel = SizerChain::horizontal()
                                     .add(sections.brightnessChannelLabel, 0, inMiddleOfRow)
                                     .add(brightnessChannel, 1, inMiddleOfRow)
                                     .add(brightnessUnits, 0, inMiddleOfRow)
                                     .build();
    auto levels = SizerChain::horizontal();
    levels.add(withHelpId("LEDSetupPanel/brightnessMinLabel", new Label(this)), 0, inMiddleOfRow);
    levels.add(minBrightness);
    levels.add(withHelpId("LEDSetupPanel/brightnessMaxLabel", new Label(this)), 0, inMiddleOfRow);
    sections.brightnessLevels = levels.add(maxBrightness).build();

    // Both pages share one place in the layout, and update() picks the one to show.
    pages = new qwx::PageContainerSizer;
    pages->addPage(tablePage);
    pages->addPage(rulesPage);

    auto page = SizerChain::vertical();
    page.add(sections.brightnessHeading, 0, wxEXPAND);
    page.add(sections.brightnessChannel, 0, wxEXPAND).add(sections.brightnessLevels);
    page.add(withHelpId("LEDSetupPanel/ledsDiv", new LabelDivider(this)), 0, wxEXPAND);
    SetSizer(page.add(canMessages, 0, wxEXPAND).add(useRules).add(pages, 1, wxEXPAND).build());
}

void LEDSetupPanel::layOutTablePage() {
    auto* const panes = new qwx::SplitterLayout(tablePage);
    panes->setPanes(withHelpId("LEDSetupPanel/ledsGrid", table.grid),
                    withHelpId("LEDSetupPanel/ledProperties", form), qwx::SplitDirection::SideBySide);
    // Starts the grid a fifth wider than it needs at least: 205 becomes 246. The product comes
    // first, as 12 / 10 alone would be 1 in integers.
    panes->setPaneSizes(table.leastGridWidth() * 12 / 10, -1);
    settings.append(panes->stateSetting("LEDSetupPanel/ledsGridSplitter"));

    auto rate = SizerChain::horizontal();
    rate.add(withHelpId("LEDSetupPanel/flashChannelLabel", new Label(tablePage)), 0, inMiddleOfRow);
    sections.flash = SizerChain::vertical()
                         .add(withHelpId("LEDSetupPanel/flashDiv", new LabelDivider(tablePage)), 0, wxEXPAND)
                         .add(rate.add(flashRate))
                         .build();

    // These controls belong to the table controls, which also handle their input; here they only
    // get their place and help ids.
    auto limits = SizerChain::horizontal();
    limits.add(withHelpId("LEDSetupPanel/channelLabel", new Label(tablePage)), 0, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/channel", table.channel), 1, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/startLabel", new Label(tablePage)), 0, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/startValue", table.start), 0, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/incrementLabel", new Label(tablePage)), 0, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/incrementValue", table.increment), 0, inMiddleOfRow);
    limits.add(withHelpId("LEDSetupPanel/calculateButton", table.calculateButton), 0, inMiddleOfRow);
    sections.shiftLights =
        SizerChain::vertical()
            .add(withHelpId("LEDSetupPanel/shiftLightsDiv", new LabelDivider(tablePage)), 0, wxEXPAND)
            .add(limits, 0, wxEXPAND)
            .build();

    auto page = SizerChain::vertical();
    // Only the panes have a proportion, so the grid and the form take all spare height, also that
    // of sections that are hidden.
    page.add(panes, 1, wxEXPAND).add(sections.flash, 0, wxEXPAND).add(sections.shiftLights, 0, wxEXPAND);
    tablePage->SetSizer(page.build());
}

void LEDSetupPanel::connectControls() {
    brightnessChannel->channelChanged.connect(this, [this] {
        write(
            [this](LEDModel& leds) { leds.setBrightnessChannel(brightnessChannel->selectedChannelItem()); });
    });
    // The spin boxes end at brightestLedLevel, so the casts to uint8_t lose nothing here and
    // below.
    minBrightness->valueChanged.connect(this, [this](int64_t level) {
        write([level](LEDModel& leds) { leds.setMinBrightness(uint8_t(level)); });
    });
    maxBrightness->valueChanged.connect(this, [this](int64_t level) {
        write([level](LEDModel& leds) { leds.setMaxBrightness(uint8_t(level)); });
    });
    // Unlike the brightness levels, the rate is written when it is committed and not at each
    // change.
    flashRate->valueCommitted.connect(this, [this](uint64_t rate) {
        write([rate](LEDModel& leds) { leds.setFlashRate(uint16_t(rate)); });
    });
    useRules->clicked.connect(this, &LEDSetupPanel::chooseType);
    table.grid->selectionChanged.connect(this, &LEDSetupPanel::showSelection);
}

// ---- Edits

void LEDSetupPanel::write(const std::function<void(LEDModel&)>& change) {
    // The model is dereferenced without a check, so mayWrite() has to be false while the table has
    // no model.
    if (mayWrite()) runGuarded(this, [&] { change(*table.model()); });
}

void LEDSetupPanel::chooseType(bool isRuleBased) {
    write([&](const LEDModel& leds) {
        // Encloses the scope that changeType opens itself, and names the direction of the change.
        const SetupUndoScope scope(*getSetup(), translate(isRuleBased ? "Use Rule Based LED Setup"
                                                                      : "Use Non-Rule Based LED Setup"));
        getSetup()->part<LEDSetup>().changeType(isRuleBased ? leds.layout().ruleGaugeType
                                                            : leds.layout().ledGaugeType);
    });
    // Nothing here switches the page. That happens in update(), which asks isRuleBased() again.
    refreshIfPending();
}

EditCommands* LEDSetupPanel::editTarget() {
    // IsDescendant is also true for the rules page itself, and false for null, so the result is
    // null when no window has the focus.
    return rulesPage->IsDescendant(FindFocus()) ? rulesPage : nullptr;
}

// ---- What is shown

void LEDSetupPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The form lets go of the former setup's LEDs before the setup is replaced.
    form->setItems({});
    // A setup without an LEDSetup is shown like no setup at all, since update() and showNode use
    // that part without a check.
    const std::shared_ptr<Setup> shown = newSetup && newSetup->findPart<LEDSetup>() ? newSetup : nullptr;
    rulesPage->setSetup(shown);
    // Set before the base class gets the setup, so that the next update() already sees the flag.
    isNewSetup = true;
    SetupPanel::setSetup(shown);
}

bool LEDSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    auto* const item = dynamic_cast<SetupItem*>(node.get());
    // The comparison of setups also fails when the panel has none, so the setup can be used
    // unchecked from here on.
    if (!item || !item->isValid() || &item->getSetup() != getSetup().get()) return false;
    if (item == getSetup()->part<LEDSetup>().ledGauge()) return true;
    const quor::RCPtr<SetupItem> manager = getSetup()->getEventManagerItem();
    // A reference number of 0 means that the display has no brightness channel, so the event
    // manager isn't searched then.
    const uint16_t brightness = getSetup()->getDisplayType().variableLEDBrightnessRID;
    if (manager && brightness && item == manager->findReferenceItem(brightness)) return true;
    // A rule that lies inside a gauge isn't one of those on the rules page, so it is neither
    // selected nor reported as shown.
    const bool isRule = item->getTid() == TID_LED_RULE && !item->findAncestorOfTid(TID_GAUGE);
    if (isRule) rulesPage->select({item});
    return isRule;
}

quor::RCPtr<SetupNode> LEDSetupPanel::findNode(Setup& setup) {
    return setup.getRoot();
}

void LEDSetupPanel::update() {
    // Has to be first, as all steps below read the table's model.
    table.show(getSetup());
    // The flag is cleared as it is read, so later updates of the same setup leave the sections
    // alone. Without a setup this still runs, to disable the page.
    if (std::exchange(isNewSetup, false)) showSections();
    // Comes before the early return, so that the form is emptied when there is no model.
    showSelection();
    const LEDModel* const leds = table.model();
    if (!leds) return;
    const quor::RCPtr<SetupItem> manager = getSetup()->getEventManagerItem();
    const uint16_t brightness = getSetup()->getDisplayType().variableLEDBrightnessRID;
    brightnessChannel->setReferenceOf(manager, brightness);
    brightnessUnits->showInput(manager, brightness);
    minBrightness->setValue(leds->minBrightness());
    maxBrightness->setValue(leds->maxBrightness());
    flashRate->setValue(leds->flashRate());
    const bool isRuleBased = getSetup()->part<LEDSetup>().isRuleBased();
    useRules->SetValue(isRuleBased);
    wxWindow* const page = isRuleBased ? rulesPage : tablePage;
    // The layout is only redone when the page really changes.
    if (page->IsShown()) return;
    pages->setCurrent(page);
    Layout();
}

void LEDSetupPanel::showSections() {
    Setup* const setup = getSetup().get();
    Enable(setup != nullptr);
    // The channel is cleared before the model is exchanged, as it comes from the former setup.
    brightnessChannel->clearChannel();
    brightnessChannel->setModel(
        setup ? setup->part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric) : nullptr);
    if (!setup) return;

    const LEDModel& leds = *table.model();
    const bool hasChannel = setup->getDisplayType().variableLEDBrightnessRID != 0;
    // A brightness channel takes precedence: a display that has one never shows the fixed levels,
    // even if its layout has a range.
    const bool hasLevels = !hasChannel && leds.layout().hasBrightnessRange;
    sections.brightnessHeading->Show(hasChannel || hasLevels);
    sections.brightnessChannel->ShowItems(hasChannel);
    sections.brightnessLevels->ShowItems(hasLevels);
    sections.brightnessChannelLabel->Enable(leds.canEditBrightnessChannel());
    brightnessChannel->Enable(leds.canEditBrightnessChannel());
    canMessages->Show(leds.layout().hasCanChannels);
    // The brightness signal is dereferenced only for layouts with CAN channels, which therefore
    // must provide one.
    if (leds.layout().hasCanChannels)
        canMessages->SetLabel(
            translate("Another unit of the car sets these LEDs, by the CAN messages %0 and %1.")
                .arg(quor::formatCanId(ledColoursCanId))
                .arg(quor::formatCanId(leds.layout().brightnessSignal->frame)));
    // There is only something to choose if the layout has both gauges; with one, isRuleBased()
    // follows from the layout.
    useRules->Show(leds.layout().ledGaugeType && leds.layout().ruleGaugeType);
    sections.flash->ShowItems(leds.hasFlashRate());
    sections.shiftLights->ShowItems(leds.canEditShiftLights());
    // The table page has its own sizer, so it is laid out by itself before the panel around it.
    tablePage->Layout();
    Layout();
}

void LEDSetupPanel::showSelection() {
    std::vector<ItemForm::Item> selected;
    // Without a model the list stays empty, which clears the form. Selected rows that the model
    // doesn't have are skipped.
    if (const LEDModel* const leds = table.model())
        for (const int row : table.grid->selection().rows())
            if (leds->isValid({row, 0})) selected.push_back(leds->ledItem(leds->rowAt({row, 0})));
    form->setItems(selected);
}
