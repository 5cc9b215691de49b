/*
 * Builds a form for one channel and keeps it in step with the setup. Edits from the controls go
 * through `change`, which runs them guarded and then calls `refresh`; this derives a new `state`
 * from the channel, and the `show...` methods write it into the controls. While `updating` is set,
 * both `change` and `refresh` return at once, so controls that are being filled cause no edits. A
 * setup must be set before a channel, as `setChannels` takes no channel without one.
 */
#include "features/channels/editor/channel_editor.h"

#include "features/channels/channel_editor_page.h"
#include "features/channels/editor/channel_audit_dialog.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/channels/editor/channel_editor_pages.h"
#include "features/channels/editor/channel_sensor_type_selector.h"
#include "features/channels/page_controls.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/services/help_ids.h"
#include "maths/unit_selector.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/log_sources.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unit_preferences.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/main_window.h"
#include "setup/panels/setup_keys.h"
#include "setup/pickers/channel_filter_list_picker.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/pickers/sensor_clipboard.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/toggle_button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/window_nesting.h"

using quor::translate;
using quor::units::UnitID;
using qwx::SizerChain;

namespace {

/// Returns the input whose channel and filters are shown.
InputModifierChain shownInput(const Channel& channel, const ChannelEditorState& state) {
    // For a maths channel whose input can't be edited here, the chain comes from the first input
    // that `MathsChannel` finds, not from the channel's own input reference. `showInput` and
    // `showFilters` both call this, so the picker and the filters belong to the same input.
    const bool isOfScript = state.kind == ScalingKind::Maths && !state.isInputEditable;
    return isOfScript ? MathsChannel(*channel.item()).firstInput()
                      : InputModifierChain(channel.item(), RID_INPUT);
}

} // namespace

/// The controls, in the order of the Tab key.
struct ChannelEditor::Controls : PageControls {
    Controls(wxWindow* editor, ChannelEditorMode mode);
    SizerChain header();
    SizerChain unitRows();
    SizerChain conversion();

    qtr::UnitSelector* unitSelector(const char* key) const {
        // No setup is known yet, so the selector starts with a unit system of its own; `setSetup`
        // later gives it the setup's units.
        return make<qtr::UnitSelector>(
            key, quor::units::UnitSystemImmutable(std::make_shared<quor::units::UnitSystem>()));
    }
    qwx::Button* button(const char* key, const char* icon) const {
        return make<qwx::Button>(key, FindThemedPng(icon));
    }

    // Fields are initialised in the order of their declaration, whatever the constructor's list
    // says, and wxWidgets moves the focus in the order of creation. Moving a field therefore
    // changes the Tab order.
    qwx::TextEdit* const name = make<qwx::TextEdit>("channelName");
    qwx::Label* const inputLabel = label("primaryInputLabel");
    ChannelPicker* const input = make<ChannelPicker>("primaryInput");
    qwx::Button* const audit = button("auditButton", "can-node");

    qwx::LabelDivider* const sharingDivider = divider("sharedConversionDivider");
    qwx::Button* const shareFrom = button("shareFrom", "link-add");
    qwx::Button* const unshare = button("unshare", "link-break");
    qwx::ToggleButton* const editShared = make<qwx::ToggleButton>("editShared", FindThemedPng("pencil"));

    qwx::Label* const displayUnitsLabel = label("displayUnitsLabel");
    qtr::UnitSelector* const displayUnits = unitSelector("units");
    qwx::ImageWidget* const unitsWarning = make<qwx::ImageWidget>("unitsWarning", FindThemedPng("warning"));
    qwx::DataBoundComboBox<ChannelUnitsMode>* const unitsMode =
        make<qwx::DataBoundComboBox<ChannelUnitsMode>>("unitsMode");
    qwx::Button* const unitPreferences = button("unitPreferencesButton", "units");
    qwx::Label* const outputUnitsLabel = label("baseUnitsLabel");
    qtr::UnitSelector* const outputUnits = unitSelector("baseUnits");
    qwx::Label* const inputUnitsLabel = label("inputUnitsLabel");
    qtr::UnitSelector* const inputUnits = unitSelector("inputUnits");
    qwx::Button* const cloneUnits = button("cloneInputUnitsButton", "copy");
    qwx::Label* const filterLabel = label("filterLabel");
    ChannelFilterListPicker* const filters = make<ChannelFilterListPicker>("filterPicker");
    qwx::Label* const filteredInput = label("filteredInput");

    // This must stay above `kinds` and `sharingText`, and `pageArea` above `pages`, as each is the
    // parent window of those controls and must exist first.
    qwx::ScrolledWindow* const kindColumn; // scrolls, as a small window isn't high enough for all kinds
    ChannelSensorTypeSelector* const kinds;
    qwx::RichTextEdit* const sharingText;
    qwx::ImageWidget* const sharingIcon;
    qwx::Label* const sharingNotice = label("sharedConversionStatus");
    qwx::ScrolledWindow* const pageArea;
    qwx::PageContainer* const pages;
    wxSizer* rowsAboveKinds;
    int heightAboveKinds; // the height if none of the rows is hidden
};

namespace {

constexpr int sectionGap = 10;
constexpr int formLabel = wxALIGN_RIGHT | wxALIGN_CENTRE_VERTICAL;

// Measures in the window's present font, so 30 letters means the width of 30 times the letter A
// plus 8 pixels. The -1 sets no least height.
void setWidthInLetters(wxWindow* window, size_t letters) {
    window->SetMinSize({window->GetTextExtent(wxString(L'A', letters)).x + 8, -1});
}

/// Shows a unit. Typed text stays if the unit hasn't changed.
void showUnit(qtr::UnitSelector* selector, const UnitID& unit) {
    if (selector->givenUnit() != unit) selector->showUnit(unit);
}

void cloneInputUnits(UnifiedChannel& channel) {
    if (!channel.source()) return;
    runAsStep(channel.getSetup(), translate("Clone input units on \"%0\"").arg(channel.name()),
              [&] { channel.setInputUnits(channel.setupChannel()->sourceDisplayUnits()); });
}

} // namespace

// ---- The controls

ChannelEditor::Controls::Controls(wxWindow* editor, ChannelEditorMode mode)
    : PageControls(editor, "ChannelEditor"),
      kindColumn(new qwx::ScrolledForm(editor, wxVSCROLL)),
      kinds(named("channelType", new ChannelSensorTypeSelector(kindColumn, mode))),
      sharingText(named(
          "infoText", new qwx::RichTextEdit(kindColumn, {}, wxRE_MULTILINE | wxRE_READONLY | wxBORDER_NONE))),
      sharingIcon(new qwx::ImageWidget(editor, FindThemedPng("info"))),
      pageArea(new qwx::ScrolledForm(editor)),
      pages(new qwx::PageContainer(pageArea)) {
    setWidthInLetters(name, 33);
    for (wxWindow* const selector :
         std::initializer_list<wxWindow*>{displayUnits, outputUnits, inputUnits, filters})
        setWidthInLetters(selector, 30);
    unitsMode->appendItems({{translate("Override"), ChannelUnitsMode::Override},
                            {translate("Match Preferences"), ChannelUnitsMode::Convert},
                            {translate("Match Output"), ChannelUnitsMode::PassThrough}});
    setWidthInLetters(unitsMode, 20);
    sharingNotice->SetFont(sharingNotice->GetFont().Bold());
    sharingNotice->setWrapToWidth(true);
    sharingText->SetBackgroundColour(editor->GetBackgroundColour());
    sharingText->setFocusable(false);

    auto above = SizerChain::vertical();
    above.add(header()).addSpacer({0, sectionGap - qwx::defaultBorder()}).add(unitRows());
    rowsAboveKinds = above.build();
    // Measured while every row is still shown, as sizers leave out hidden windows. The first
    // `refresh` may hide rows, so this must come before it.
    heightAboveKinds = rowsAboveKinds->CalcMin().y;
    setContent(SizerChain::vertical().add(rowsAboveKinds).add(conversion(), 1, wxEXPAND));
}

SizerChain ChannelEditor::Controls::header() {
    auto fields = form();
    fields.add(label("channelNameLabel"), 0, formLabel).add(name, 0, wxEXPAND);
    fields.add(inputLabel, 0, formLabel).add(input, 0, wxEXPAND);
    auto rows = SizerChain::vertical();
    rows.add(fields, 0, wxEXPAND).add(SizerChain::horizontal().addSpacer(0, 1).add(audit), 0, wxEXPAND);
    rows.add(sharingDivider, 0, wxEXPAND)
        .add(SizerChain::horizontal().add(shareFrom).add(unshare).add(editShared));
    return rows;
}

SizerChain ChannelEditor::Controls::unitRows() {
    auto mode = SizerChain::horizontal();
    mode.add(unitsWarning, 0, wxALIGN_CENTRE_VERTICAL)
        .add(unitsMode, 0, wxEXPAND)
        .add(unitPreferences, 0, wxEXPAND);
    auto rows = SizerChain::flex(0, 3);
    rows.add(displayUnitsLabel, 0, formLabel).add(displayUnits, 0, wxEXPAND).add(mode, 0, wxEXPAND);
    // The empty chain fills the third column of this row. Without it, the next label would move up
    // into that cell and shift the later rows.
    rows.add(outputUnitsLabel, 0, formLabel).add(outputUnits, 0, wxEXPAND).add(SizerChain::horizontal());
    rows.add(inputUnitsLabel, 0, formLabel).add(inputUnits, 0, wxEXPAND);
    rows.add(SizerChain::horizontal().add(cloneUnits, 0, wxEXPAND), 0, wxEXPAND);
    rows.add(filterLabel, 0, formLabel)
        .add(filters, 0, wxEXPAND)
        .add(filteredInput, 0, wxALIGN_CENTRE_VERTICAL);
    return rows;
}

SizerChain ChannelEditor::Controls::conversion() {
    constexpr int scrollStep = 10;
    constexpr int sharingTextHeight = 80;
    sharingText->SetMinSize({0, sharingTextHeight});
    kindColumn->SetSizer(
        SizerChain::vertical().add(kinds, 0, wxEXPAND).add(sharingText, 1, wxEXPAND).build());
    kindColumn->SetScrollRate(0, scrollStep);
    setWidthInLetters(kindColumn, 20);
    // Keeps the width set just above, while a least height of 0 lets the column shrink and scroll
    // instead of forcing the window to be as high as all kinds.
    kindColumn->SetMinSize({kindColumn->GetMinSize().x, 0});
    auto row = SizerChain::horizontal(sectionGap);
    row.add(kindColumn, 0, wxEXPAND);
    pageArea->SetSizer(SizerChain::vertical().add(pages, 1, wxEXPAND).build());
    pageArea->SetScrollRate(scrollStep, scrollStep);
    pageArea->SetMinSize({0, 0});
    auto column = SizerChain::vertical();
    column.add(SizerChain::horizontal().add(sharingIcon).add(sharingNotice, 1), 0, wxEXPAND);
    row.add(column.add(pageArea, 1, wxEXPAND), 1, wxEXPAND);
    return row;
}

// ---- The editor

ChannelEditor::ChannelEditor(wxWindow* parent, ChannelEditorMode mode)
    : Panel(parent), controls(std::make_unique<Controls>(this, mode)) {
    connectControls();
    watcher.changed.connect(this, &ChannelEditor::refresh);
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent& event) {
        // Text fields have their own menus, which open if the event is skipped.
        if (dynamic_cast<wxTextEntryBase*>(event.GetEventObject())) return event.Skip();
        showMenu();
    });
    refresh();
}

/// Ignores the signals that controls emit while they are deleted.
ChannelEditor::~ChannelEditor() {
    updating = true;
    for (const auto& [kind, page] : pages) page->setChannel(nullptr);
    controls->pages->showPage(nullptr);
    // Left to the base class, the child windows would be deleted after this class's members, and
    // their last signals would reach slots that use `updating` and `controls` when these are gone.
    DestroyChildren();
}

void ChannelEditor::connectControls() {
    const Controls& all = *controls;
    all.name->committed.connect(this, [this](const quor::String& name) {
        change([&](UnifiedChannel& channel) {
            // Makes `showName` write the field again. If the user types "B" but the channel stays
            // "A", `shownName` would still equal the channel's name, and the field would go on
            // showing "B".
            shownName.reset();
            setup->part<UnifiedChannelModel>().renameChannel(channel, name);
        });
    });
    all.input->channelChanged.connect(this, [this](UnifiedChannel* input) {
        change([&](UnifiedChannel& channel) {
            SetupChannel* const source = channel.source();
            const bool isSame = input == (source ? source->unifiedChannel() : nullptr);
            // Picking the present source again does nothing. The exception is picking none while
            // the reference names a lost channel: there is no source then either, but the lost
            // reference still has to be cleared.
            if (isSame && (input || !findLostChannel(*channel.item(), RID_INPUT))) return;
            const SetupUndoScope scope(
                *setup, translate("Set primary source on channel '%0'").arg(channel.displayName()));
            keepLogged(channel.item(),
                       [&] { setup->part<UnifiedChannelModel>().setPrimarySource(channel, input); });
        });
    });
    const auto connectUnits = [this](qtr::UnitSelector* selector,
                                     void (UnifiedChannel::*set)(const UnitID&)) {
        selector->unitChanged.connect(this, [=, this](const UnitID& unit) {
            // What a hidden selector emits isn't a choice of the user, so it must not become an
            // edit.
            if (!selector->IsShown()) return;
            change([&](UnifiedChannel& channel) { (channel.*set)(unit); });
        });
    };
    connectUnits(all.displayUnits, &UnifiedChannel::overrideDisplayUnits);
    connectUnits(all.outputUnits, &UnifiedChannel::setSensorUnits);
    connectUnits(all.inputUnits, &UnifiedChannel::setInputUnits);
    all.unitsMode->valueChanged.connect(this, [this](ChannelUnitsMode mode) {
        change([mode](UnifiedChannel& channel) { channel.setUnitsMode(mode); });
    });
    all.unitPreferences->clicked.connect(this, [] {
        if (auto* const action = qwx::ActionHandler::instance().findByName("actions/unitPreferences"))
            action->trigger();
    });
    all.cloneUnits->clicked.connect(this, [this] { change(cloneInputUnits); });
    all.kinds->picked.connect(this, [this](ScalingKind kind) {
        change([kind](UnifiedChannel& channel) { convertChannel(channel, kind); });
    });
    all.shareFrom->clicked.connect(this, &ChannelEditor::shareFrom);
    all.unshare->clicked.connect(
        this, [this] { change([](UnifiedChannel& channel) { unshareSensor(*channel.item()); }); });
    all.editShared->toggled.connect(this, &ChannelEditor::editShared);
    all.audit->clicked.connect(this, &ChannelEditor::showAudit);
}

void ChannelEditor::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    // The old setup is left first: the audit ends, the channel is let go and the form is emptied
    // while `setup` still points to the old one.
    if (audit) audit->cancel();
    setChannels({});
    {
        const quor::ValueScope filling(updating, true);
        // The picker's model comes from the old setup, which may be freed when `setup` is
        // replaced, so it goes first. Resetting `inputFilter` makes `showInput` fetch a model from
        // the new setup, even for the same filter.
        controls->input->setModel(nullptr);
        inputFilter.reset();
        setup = newSetup;
        watcher.watch(setup.get());
        // No refresh is needed here, as `setChannels` has already shown the empty form.
        if (!setup) return;
        for (qtr::UnitSelector* selector :
             {controls->displayUnits, controls->outputUnits, controls->inputUnits})
            selector->setUnits(quor::units::UnitSystemImmutable(setup->getUnitSystem()));
        controls->kinds->setSetup(*setup);
    }
    // This has to wait for the end of the block above, as `refresh` does nothing while `updating`
    // is set.
    refresh();
}

void ChannelEditor::setChannel(Channel* member) {
    // Null, or a member without a unified channel, leaves the form as it is. To empty it, call
    // `setChannels` with an empty list.
    if (UnifiedChannel* const channel = member ? member->unifiedChannel() : nullptr) setChannels({channel});
}

void ChannelEditor::setChannels(const std::vector<UnifiedChannel*>& channels) {
    // Only a single channel can be edited; several just show a placeholder as the name. As no
    // channel is taken without a setup, a set `edited` implies a set `setup`, and other methods
    // rely on this.
    UnifiedChannel* const single = channels.size() == 1 && setup ? channels.front() : nullptr;
    const bool isSame = edited == single && hasSeveral == (channels.size() > 1);
    // The watcher already refreshes after changes of the same channel.
    if (isSame && single) return;
    if (edited) edited->removed.disconnect(this);
    edited = single;
    hasSeveral = channels.size() > 1;
    shownName.reset();
    // Unlocking a shared conversion holds for one channel only, so the next one starts locked
    // again.
    controls->editShared->SetValue(false);
    controls->input->setExcludedChannel(single);
    filteredInput.reset();
    if (single) {
        single->removed.connect(this, [this] { setChannels({}); });
        runGuarded(this, [single] { MathsChannel(*single->item()).upgrade(); });
    }
    refresh();
}

ChannelEditorPage* ChannelEditor::currentPage() const {
    // The cast holds because the pages that `showPage` adds are each a `ChannelEditorPage`. The
    // result is null if no page is shown.
    return static_cast<ChannelEditorPage*>(controls->pages->currentPage());
}

bool ChannelEditor::Show(bool show) {
    // Hiding the editor ends the editing of a shared conversion, and the refresh locks the page
    // again, so the user has to unlock it anew.
    if (!show && controls->editShared->GetValue()) {
        controls->editShared->SetValue(false);
        refresh();
    }
    return Panel::Show(show);
}

// ---- Showing the channel

void ChannelEditor::refresh() {
    if (updating) return;
    const quor::ValueScope filling(updating, true);
    state = edited ? ChannelEditorState(*edited) : ChannelEditorState();
    // The order matters: `showSharing` may release `editShared`, which `showPage` and `showUnits`
    // read through `isConversionEditable`, and `showInput` asks the page that `showPage` has
    // chosen for its filter.
    showName();
    showSharing();
    showPage();
    showInput();
    showUnits();
    showFilters();
    // The rows above the kinds keep their height, so that the kinds don't move while the user tries them.
    controls->rowsAboveKinds->SetMinSize({0, state.showsConversion ? controls->heightAboveKinds : 0});
    Layout();
    // Only the shown page determines the size, as a larger hidden page would cause needless scroll bars.
    controls->pages->SetMinSize(currentPage() ? currentPage()->GetSizer()->CalcMin() : wxSize(0, 0));
    for (qwx::ScrolledWindow* const part : {controls->kindColumn, controls->pageArea}) part->FitInside();
}

void ChannelEditor::showName() {
    const quor::String name = edited ? edited->name() : hasSeveral ? translate("{Multiple}") : quor::String();
    // The field is written only if the channel's name differs from the one shown last, so a
    // refresh leaves text alone that the user is still typing.
    if (shownName != name) controls->name->setText(name);
    shownName = name;
    controls->name->Enable(state.isNameEditable);
    controls->audit->Enable(bool(edited));
}

void ChannelEditor::showInput() {
    ChannelPicker& picker = *controls->input;
    const ChannelEditorPage* const page = currentPage();
    const ChannelFilterWord filter = page ? page->inputChannelFilter() : ChannelFlag::Numeric;
    // A new model is set only for another filter, such as when a page with a different one opens.
    // Without a page, numeric channels are offered.
    if (edited && inputFilter != filter) {
        picker.setModel(setup->part<UnifiedChannelModel>().getChannelFilterModel(filter));
        inputFilter = filter;
    }
    const InputModifierChain input = edited ? shownInput(*edited, state) : InputModifierChain();
    SetupChannel* const source = input.sourceChannel();
    const bool isShownAlready = source && picker.channel() && picker.channel() == source->unifiedChannel();
    // Without a source there is no channel to hand over, so the picker gets the reference itself,
    // by owner and number. A source that is already shown isn't set again.
    if (!source)
        picker.setReferenceOf(input.getOwner(), input.getNumber());
    else if (!isShownAlready)
        picker.setChannel(source);
    picker.Enable(state.isInputEditable);
    qwx::showAll({controls->inputLabel, &picker}, state.showsInput);
}

void ChannelEditor::showUnits() {
    const Controls& all = *controls;
    const ChannelUnitsMode mode = state.showsUnits ? edited->unitsMode() : ChannelUnitsMode::None;
    const bool hasUnits = mode != ChannelUnitsMode::None;
    // The Input Units appear in two cases: together with the other units, or alone for a
    // conversion that shows no others. If the state wants all units but the channel's mode is
    // None, none of these rows appears.
    const bool hasInputUnits = hasUnits || (state.showsInputUnits && !state.showsUnits);
    if (hasInputUnits) showUnit(all.inputUnits, edited->inputUnits());
    if (hasUnits) {
        showUnit(all.outputUnits, edited->sensorUnits());
        all.displayUnits->setQuantity(edited->sensorUnits().quantity);
        // Without Output Units, the Display Units that the user chose stay visible.
        const bool isWaiting = mode == ChannelUnitsMode::Override && edited->sensorUnits().isEmpty();
        showUnit(all.displayUnits, isWaiting ? getUnitsOverride(*edited->item()) : edited->displayUnits());
        all.unitsMode->selectValue(mode);
    }
    qwx::showAll(
        {all.displayUnitsLabel, all.displayUnits, all.unitsMode, all.outputUnitsLabel, all.outputUnits},
        hasUnits);
    qwx::showAll({all.inputUnitsLabel, all.inputUnits}, hasInputUnits);
    const bool followsPreferences = mode == ChannelUnitsMode::Convert;
    all.unitPreferences->Show(followsPreferences);
    all.unitsWarning->Show(followsPreferences && !setup->part<UnitPreferences>().isAutoApplied());
    all.cloneUnits->Show(hasInputUnits && state.areInputUnitsEditable);
    // Two conditions have to hold: the state allows the edit, and the conversion is either not
    // locked or unlocked by `editShared`. The Display Units aren't disabled along with them.
    qwx::enableAll({all.outputUnitsLabel, all.outputUnits},
                   state.areOutputUnitsEditable && isConversionEditable());
    qwx::enableAll({all.inputUnitsLabel, all.inputUnits, all.cloneUnits},
                   state.areInputUnitsEditable && isConversionEditable());
}

void ChannelEditor::showFilters() {
    const InputModifierChain input = edited ? shownInput(*edited, state) : InputModifierChain();
    // Sets the filters only for another input, as `setChain` closes a filter that is being edited.
    if (std::exchange(filteredInput, input.getNumber()) != input.getNumber())
        controls->filters->setChain(input);
    const bool canFilter = edited && setup->getDisplayType().hasFilterTypes;
    qwx::showAll({controls->filterLabel, controls->filters}, canFilter);
    const quor::String name = canFilter ? ChannelFilter::nameOfFilteredInput(input) : quor::String();
    controls->filteredInput->SetLabelText(translate("Only for %0").arg(name).text());
    controls->filteredInput->Show(!name.empty());
}

void ChannelEditor::showSharing() {
    const Controls& all = *controls;
    // Once the conversion isn't locked, a pressed button has no effect, but left pressed it would
    // unlock the next shared conversion without a click.
    if (!state.isLocked()) all.editShared->SetValue(false);
    qwx::showAll({all.sharingDivider, all.shareFrom, all.unshare, all.editShared}, state.showsConversion);
    qwx::enableAll({all.sharingDivider, all.shareFrom}, state.isKindChangeable);
    qwx::enableAll({all.unshare, all.editShared}, state.isLocked() && state.isKindChangeable);
    if (all.sharingText->text() != state.sharingText) all.sharingText->setText(state.sharingText);
    all.sharingText->Show(!state.sharingText.empty());
    if (all.sharingNotice->GetToolTipText() != state.sharingText)
        all.sharingNotice->SetToolTip(state.sharingText);
    qwx::showAll({all.sharingIcon, all.sharingNotice}, state.isLocked() && state.showsConversion);
}

void ChannelEditor::showPage() {
    const Controls& all = *controls;
    all.kinds->select(state);
    qwx::showAll({all.kindColumn, all.pageArea}, state.showsConversion);
    all.kinds->Enable(state.isKindChangeable);
    all.pages->Enable(state.showsConversion);

    const bool needsPage = state.hasPage && state.showsConversion;
    // There is one page per kind, made when the kind is first needed. It is a child window of the
    // container, and `pages` serves to find it again when the channel returns to this kind.
    if (needsPage && !pages.contains(state.kind)) {
        pages[state.kind] = createChannelEditorPage(all.pages, state.kind);
        all.pages->addPage(pages[state.kind]);
    }
    ChannelEditorPage* const page = needsPage ? pages[state.kind] : nullptr;
    // A hidden page must not write to a sensor of another kind.
    for (const auto& [kind, other] : pages)
        if (other != page && other->channel()) other->setChannel(nullptr);
    all.pages->showPage(page);
    if (!page) return;
    page->setConversionEditable(isConversionEditable());
    page->setChannel(edited.get());
}

bool ChannelEditor::isConversionEditable() const {
    return !state.isLocked() || controls->editShared->GetValue();
}

// ---- Commands

void ChannelEditor::change(const std::function<void(UnifiedChannel&)>& edit) {
    // No edit starts while the form is being filled, without a channel, or in a setup that is
    // locked or allows no steps. `setup` needs no null check, as `edited` is never set without it.
    if (updating || !edited || !setup->allowsSteps() || setup->getSetupKind() == Setup::Kind::Locked) return;
    // The edit may lead to the deletion of the editor, so `refresh` runs only if the editor
    // survived. It runs whatever the edit achieved, so after a refused edit the form is brought
    // back in line with the channel.
    const quor::Guard self(this);
    runGuarded(this, [&] { edit(*edited); });
    if (self.isAlive()) refresh();
}

void ChannelEditor::shareFrom() {
    if (!edited) return;
    auto& channels = setup->part<UnifiedChannelModel>();
    ChannelSelectionDialog dialog(this, channels.getChannelFilterModel(listFilter), {});
    dialog.setExcludedChannel(edited.get());
    // A modal dialog runs its own event loop, in which the editor may be deleted, so no member is
    // used before the check. `change` then tests again whether a channel is being edited.
    const quor::Guard self(this);
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || !dialog.selectedChannel()) return;
    change([&](UnifiedChannel& channel) { shareConversion(channel, *dialog.selectedChannel()); });
}

void ChannelEditor::editShared(bool isWanted) {
    const bool isRefused = isWanted && state.isSharedWithPredefined;
    // Released before `refresh`, which reads the button to lock or unlock the page. The message
    // comes last, so the form is already right while it is open.
    if (isRefused) controls->editShared->SetValue(false);
    refresh();
    if (isRefused)
        AppMessageBox(translate("Cannot edit conversion that is shared with a predefined channel."), wxOK,
                      this);
}

void ChannelEditor::showAudit() {
    if (!edited) return;
    // An open dialog is used again and moves to the channel that is edited now. One that has ended
    // is replaced by a new one, and only a dialog that was already open has to be raised.
    const bool isOpen = audit && !audit->hasEnded();
    if (!isOpen) {
        audit = new ChannelAuditDialog(this);
        audit->nodeActivated.connect(this, &ChannelEditor::followAudit);
    }
    audit->setChannel(edited.get());
    audit->Show();
    if (!isOpen) return;
    audit->Raise();
    audit->RequestUserAttention();
}

void ChannelEditor::followAudit(const quor::RCPtr<SetupItem>& item) {
    if (SetupChannel* const member = channelOfItem(item)) {
        UnifiedChannel* const channel = member->unifiedChannel();
        // A channel without a member that matches `listFilter` isn't followed. The signal comes
        // last, when the form has already been given the new channel.
        if (!channel || !channel->firstMatching(listFilter)) return;
        setChannel(channel);
        channelFollowed.emit(*channel);
    } else if (MainWindow* const window = MainWindow::instance()) {
        window->showNode(item);
    }
}

void ChannelEditor::showMenu() {
    qwx::MenuPopup menu;
    const auto append = [&](const char* key, const char* icon, void (ChannelEditor::*command)(),
                            bool isEnabled) {
        menu.append(quor::helpId(key).title, FindThemedPng(icon), [=, this] { (this->*command)(); })
            ->Enable(isEnabled);
    };
    append("actions/context/copySensor", "copy", &ChannelEditor::copySensor, bool(edited));
    append("actions/context/pasteSensor", "paste", &ChannelEditor::pasteSensor, state.showsConversion);
    qwx::popUpContextMenu(*this, menu);
}

void ChannelEditor::copySensor() {
    // Copying is no edit of the setup, so it doesn't go through `change` and also works while the
    // setup is locked.
    if (edited) runGuarded(this, [this] { copySensorToClipboard(*edited->item()); });
}

void ChannelEditor::pasteSensor() {
    change([this](UnifiedChannel& channel) {
        // Thrown inside `change`, so the error goes to `runGuarded` before a step has begun. A
        // paste may bring another type of sensor only if the state lets the kind change.
        if (!state.showsConversion) throw quor::Exception(translate("Can't paste sensor of this type."));
        pasteConversion(channel, state.isKindChangeable);
    });
}

// ---- In a window of its own

qwx::Dialog* createChannelScalingDialog(wxWindow* parent, UnifiedChannel& channel,
                                        const quor::String& title) {
    // The dialog's parent is the top-level window, as `parent` may be rebuilt while the user edits.
    auto* const dialog =
        new qwx::Dialog(wxGetTopLevelParent(parent), title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
                        "ChannelScalingPickerDialog");
    auto* const editor = new ChannelEditor(dialog, ChannelEditorMode::CanSignal);
    // The setup must come before the channel, which would otherwise be ignored. The editor shares
    // the ownership of the setup while it shows it.
    editor->setSetup(channel.getSetup().shared_from_this());
    editor->setListFilter(ChannelFlag::Can);
    editor->setChannel(&channel);
    CurrentSetup::instance().aboutToChange.connect(dialog, [dialog, editor] {
        // Lets go of the channel and the setup before they are replaced, and only then closes the
        // dialog.
        editor->setSetup(nullptr);
        dialog->cancel();
    });

    const wxSize size(800, 600);
    // The dialog is returned without being shown. It destroys itself once it has ended, so the
    // caller must not delete it after that.
    dialog->setDestroyWhenEnded(true);
    dialog->setContent(SizerChain::vertical().add(editor, 1, wxEXPAND), size,
                       "ChannelScalingPickerDialog/geometry");
    dialog->SetMinSize(size);
    offerSetupKeys(*dialog);
    return dialog;
}
