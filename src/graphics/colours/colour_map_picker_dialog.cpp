/*
 * Lets the user edit `current`, a copy of the caller's gradient, with the controls as a view of
 * it. A handler writes the user's input to `current`, then `showValue` refills the controls, the
 * preview panel and the preview target; `isUpdating` keeps that refill from being taken for input.
 * Presets are different: they change in the setup at once, as undo steps, and `cancel` moves the
 * history back to the position noted by the constructor. Breakpoints are edited in a second window
 * that isn't modal and reports back through `applyEdit`.
 */
#include "graphics/colours/colour_map_picker_dialog.h"

#include <algorithm>
#include <array>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "graphics/colours/colour_map_editor_dialog.h"
#include "graphics/colours/colour_map_preview_panel.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using qwx::SizerChain;
using Style = ColourGradient::Style;

namespace {

struct DirectionChoice {
    const char* text;
    ColourGradient::Direction direction;
};

// The order is that of the entries in the combo box, so an index works in both. Selecting "180°"
// gives index 2, which stores `Turned180`, and `showValue` searches the array to get from
// `Turned180` back to 2.
constexpr std::array<DirectionChoice, 4> directionChoices{
    {{"0°", ColourGradient::Direction::Upright},
     {"90° CW", ColourGradient::Direction::Turned90},
     {"180°", ColourGradient::Direction::Turned180},
     {"90° CCW", ColourGradient::Direction::Turned270}}};

bool confirmPresetLoss(const String& question, wxWindow* parent) {
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, parent) == wxID_YES;
}

} // namespace

// A row keeps a reference to its item until `fillStyles` rebuilds the list, so the item is checked
// before its name is read.
String displayText(const ColourMapPreset& row) {
    if (row.style != Style::SharedPreset) return ColourGradient::styleName(row.style);
    return row.item && row.item->isValid() ? row.item->getString(VID_NAME) : translate("{error}");
}

// The members are initialised in the order of their declaration: `setup` has to come before
// `presets`, which keeps a plain reference to the object that `setup` owns. The undo position is
// read here, before a command of this dialog can add a step.
ColourMapPickerDialog::ColourMapPickerDialog(wxWindow* parent, std::shared_ptr<Setup> openSetup)
    : Dialog(parent, translate("Configure Colour Map"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ColourMapPickerDialog"),
      setup(std::move(openSetup)),
      presets(*setup),
      undoPosition(setup->getUndoPosition()) {
    auto all = SizerChain::vertical();
    all.add(quor::withHelpId("ColourMapPickerDialog/optionsBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    all.add(createOptions(), 0, wxEXPAND);
    all.add(quor::withHelpId("ColourMapPickerDialog/previewBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    preview = quor::withHelpId("ColourMapPickerDialog/gradient", new ColourMapPreviewPanel(this));
    preview->SetMinSize({320, ColourMapPreviewPanel::dialogHeight});
    // `showValue` hides the preview for the style None. The reserved space keeps the other
    // controls in place when that happens.
    all.add(preview, 1, wxEXPAND | wxRESERVE_SPACE_EVEN_IF_HIDDEN).add(createButtons(), 0, wxEXPAND);
    fillStyles();
    styleBox->setModel(&styles);
    setContent(all, wxDefaultSize, "ColourMapPickerDialog/geometry");
    // The controls are filled before the handlers are connected, so the initial values don't
    // arrive as input.
    showValue();
    connectOptions();
}

// This also runs after OK. The picker reports the chosen gradient only when the dialog is gone, so
// the preview has ended by then.
ColourMapPickerDialog::~ColourMapPickerDialog() {
    if (previewTarget) previewTarget->endPreview();
}

SizerChain ColourMapPickerDialog::createOptions() {
    auto table = SizerChain::flex(0, 2);
    table.growColumn(1);
    const auto addLabel = [&](std::string_view key) {
        auto* const label = quor::withHelpId(key, new qwx::Label(this));
        table.add(label, 0, wxALIGN_CENTRE_VERTICAL);
        return label;
    };
    const auto add = [&](std::string_view key, auto* control) {
        table.add(quor::withHelpId(key, control), 0, wxEXPAND);
        return control;
    };
    addLabel("ColourMapPickerDialog/presetLabel");
    styleBox = add("ColourMapPickerDialog/preset", new qwx::ModelComboBox(this));
    // The table has two columns that are filled cell by cell. A check box has no label, so an
    // empty cell has to take its place, or the controls that follow would slip into the wrong
    // column.
    table.addSpacer(0);
    usePresetRange = add("ColourMapPickerDialog/useRangeFromPreset", new qwx::CheckBox(this));
    table.addSpacer(0);
    useGaugeRange = add("ColourMapPickerDialog/useRangeFromGauge", new qwx::CheckBox(this));
    addLabel("ColourMapPickerDialog/startLabel");
    start = add("ColourMapPickerDialog/start", new qwx::DoubleEdit(this));
    addLabel("ColourMapPickerDialog/endLabel");
    end = add("ColourMapPickerDialog/end", new qwx::DoubleEdit(this));
    directionLabel = addLabel("ColourMapPickerDialog/directionLabel");
    direction = add("ColourMapPickerDialog/direction", new qwx::ComboBox(this));
    for (const DirectionChoice& choice : directionChoices) direction->appendItems({translate(choice.text)});
    return table;
}

SizerChain ColourMapPickerDialog::createButtons() {
    auto* const edit = quor::withHelpId("ColourMapPickerDialog/edit", new qwx::Button(this));
    edit->clicked.connect(this, &ColourMapPickerDialog::onEdit);
    presetButton = quor::withHelpId("ColourMapPickerDialog/presetMenuButton",
                                    new qwx::Button(this, FindThemedPng("drop-down")));
    presetButton->clicked.connect(this, &ColourMapPickerDialog::onPresetButton);

    auto ending = SizerChain::horizontal();
    ending.addSpacer(0, 1).add(quor::withHelpId("ColourMapPickerDialog/ok", qwx::createOkButton(this)));
    ending.add(quor::withHelpId("ColourMapPickerDialog/cancel", qwx::createCancelButton(this)));
    auto buttons = SizerChain::vertical();
    buttons.add(SizerChain::horizontal().add(edit, 0, wxEXPAND).add(presetButton, 0, wxEXPAND));
    buttons.add(ending, 0, wxEXPAND);
    return buttons;
}

void ColourMapPickerDialog::connectOptions() {
    // Wraps a handler so that it ignores changes made by `showValue` itself and refreshes all
    // controls after a change by the user. The refresh also runs if `take` has rejected the input,
    // which puts the control back to what `current` holds. `take` is captured by value because the
    // parameter no longer exists when the signal fires.
    const auto onChange = [this](const auto& signal, std::function<void()> take) {
        signal.connect(this, [this, take] {
            if (isUpdating) return;
            take();
            showValue();
        });
    };
    onChange(styleBox->indexSignal, [this] {
        if (styles.isValid(styleBox->selectedIndex())) chooseRow(styles.rowAt(styleBox->selectedIndex()));
    });
    onChange(start->valueCommitted, [this] { current.start = start->value(); });
    onChange(end->valueCommitted, [this] { current.end = end->value(); });
    onChange(usePresetRange->clicked, [this] { current.usePresetRange = usePresetRange->GetValue(); });
    onChange(useGaugeRange->clicked, [this] { current.useGaugeRange = useGaugeRange->GetValue(); });
    onChange(direction->indexSignal, [this] {
        const int chosen = direction->GetSelection();
        if (chosen >= 0) current.direction = directionChoices[chosen].direction;
    });
}

// Lists the styles numbered from 0 to `Custom`, then one row for each preset. It has to run again
// after a preset is added, renamed or deleted, and `showValue` has to follow, because the selected
// row isn't restored here.
void ColourMapPickerDialog::fillStyles() {
    const quor::ValueScope updating(isUpdating, true);
    styles.clear();
    for (int style = 0; style <= int(Style::Custom); ++style) styles.append({Style(style), nullptr});
    for (const RCPtr<SetupItem>& preset : presets.list()) styles.append({Style::SharedPreset, preset});
}

void ColourMapPickerDialog::setNumberKind(const quor::units::NumberKindGetter& kind) {
    for (qwx::DoubleEdit* const edit : {start, end}) qwx::setNumberKind(*edit, kind);
}

void ColourMapPickerDialog::setValue(const ColourGradient& gradient) {
    current = gradient;
    isMultiple = false;
    showValue();
}

// Only the fill type is kept, as it decides which options are visible. The rest of `current` is a
// placeholder until the user chooses something.
void ColourMapPickerDialog::setMultiple(ColourGradient::FillType fillType) {
    current = {.fillType = fillType};
    isMultiple = true;
    showValue();
}

void ColourMapPickerDialog::showValue() {
    const quor::ValueScope updating(isUpdating, true);
    const RCPtr<SetupItem> preset = sharedPreset();
    const bool isPresetGone = current.style == Style::SharedPreset && !preset;
    // Rows are compared by style and item: a custom gradient is sought as `Custom` with null, a
    // shared one as `SharedPreset` with its item. If the preset no longer exists, the row None is
    // selected, but `current` keeps its style and name.
    const auto row =
        std::ranges::find(styles.rows(), ColourMapPreset{isPresetGone ? Style::None : current.style, preset});
    // There may be no such row: `find` accepts the setup's first gradient, which `list` leaves
    // out. The box then has no selection.
    styleBox->setSelectedIndex(
        row == styles.rows().end() ? quor::ModelIndex() : styles.index(int(row - styles.rows().begin()), 0));
    if (isMultiple) styleBox->setMultiple();

    usePresetRange->Enable(bool(preset));
    usePresetRange->SetValue(current.usePresetRange);
    useGaugeRange->SetValue(current.useGaugeRange);
    // The fields can show a range that `current` doesn't hold. With an own range of 0 to 100 and a
    // preset of 20 to 80, ticking the option shows 20 and 80 in disabled fields, and clearing it
    // brings back 0 and 100.
    const bool showsPresetRange = preset && current.usePresetRange;
    start->setValue(showsPresetRange ? preset->getValueOr<double>(VID_MIN, 0) : current.start);
    end->setValue(showsPresetRange ? preset->getValueOr<double>(VID_MAX, 0) : current.end);
    for (qwx::DoubleEdit* const edit : {start, end})
        edit->Enable(!isMultiple && !current.usePresetRange && !current.useGaugeRange);
    useGaugeRange->Enable(!isMultiple);
    direction->Enable(!isMultiple);

    const auto choice = std::ranges::find(directionChoices, current.direction, &DirectionChoice::direction);
    direction->setSelection(choice == directionChoices.end() ? -1 : int(choice - directionChoices.begin()));
    for (wxWindow* const ofFills : std::initializer_list<wxWindow*>{useGaugeRange, directionLabel, direction})
        ofFills->Show(current.fillType != ColourGradient::FillType::None);

    preview->setGradient(current);
    preview->Show(current.style != Style::None);
    // Hiding or showing controls doesn't move the others until the sizers are laid out again.
    Layout();
    // While several gradients are shown, `current` is only a placeholder and must not reach the
    // previewed object.
    if (previewTarget && !isMultiple) previewTarget->setPreview(current);
}

// Any choice from the list ends the state of several gradients, so OK takes effect from then on. A
// preset is copied into `current`, but the link to it consists of the style and the name, from
// which `sharedPreset` finds the item again.
void ColourMapPickerDialog::chooseRow(const ColourMapPreset& row) {
    isMultiple = false;
    if (row.item) {
        current.readPresetItem(row.item.get());
        current.style = Style::SharedPreset;
        current.preset = row.item->getString(VID_NAME);
    } else {
        current.setStyle(row.style);
        current.preset.clear();
        current.usePresetRange = false; // otherwise no range would be stored
    }
}

void ColourMapPickerDialog::accept() {
    // Ending as cancelled makes `ShowModal` return something other than `wxID_OK`, so the picker
    // keeps the different gradients.
    if (isMultiple)
        cancel();
    else
        Dialog::accept();
}

void ColourMapPickerDialog::cancel() {
    // Answering No keeps the dialog open with the changes intact. Once the dialog has ended, the
    // question isn't asked again.
    if (arePresetsModified && !hasEnded()) {
        const String question = translate(
            "Discard Preset Changes?\n\nCancelling this dialog will discard changes made to "
            "presets.\n\nContinue?");
        if (!confirmPresetLoss(question, this)) return;
        quor::UndoHandler* const history = setup->getUndoHistory();
        // Opened at position 7, for example, the dialog returns to 7 after a new preset and a
        // rename have added their steps. A negative position can't be converted to unsigned and is
        // left alone.
        if (history && undoPosition >= 0) runGuarded(this, [&] { history->moveTo(unsigned(undoPosition)); });
    }
    Dialog::cancel();
}

// Presets

RCPtr<SetupItem> ColourMapPickerDialog::sharedPreset() const {
    // The item is looked up by name on each call and never kept, so a deleted preset yields null.
    // In return, `current.preset` has to follow each rename.
    return current.style == Style::SharedPreset ? presets.find(current.preset) : nullptr;
}

void ColourMapPickerDialog::onPresetButton() {
    qwx::MenuPopup menu;
    const auto append = [&](const String& label, void (ColourMapPickerDialog::*command)()) {
        return menu.append(label, [this, command] { runGuarded(this, [&] { (this->*command)(); }); });
    };
    // This only tests the style. Both commands look up the item themselves and do nothing if it is
    // missing.
    const bool isShared = current.style == Style::SharedPreset;
    append(translate("New Preset"), &ColourMapPickerDialog::newPreset);
    append(translate("Delete Preset"), &ColourMapPickerDialog::deletePreset)->Enable(isShared);
    append(translate("Rename Preset"), &ColourMapPickerDialog::renamePreset)->Enable(isShared);
    // The call returns when the menu has closed, so the menu can live on the stack.
    presetButton->PopupMenu(&menu, {0, presetButton->GetSize().y});
}

String ColourMapPickerDialog::askPresetName(const String& prompt, const String& oldName) {
    const String name = qwx::textInputDialog(prompt, oldName, FindThemedPng("label"), this);
    // An unchanged name is treated like a cancelled prompt, so renaming a preset to its own name
    // adds no undo step and doesn't report a duplicate.
    if (name.empty() || name == oldName) return {};
    if (!presets.find(name)) return name;
    AppMessageBox(translate("A preset named \"%0\" already exists").arg(name), wxOK, this);
    return {};
}

// Common end of `newPreset` and `renamePreset`, called once the setup has changed. The name is
// stored before the list is rebuilt because `showValue` uses it to find the new row.
void ColourMapPickerDialog::sharePreset(const String& name) {
    arePresetsModified = true;
    isMultiple = false;
    current.style = Style::SharedPreset;
    current.preset = name;
    fillStyles();
    showValue();
}

void ColourMapPickerDialog::newPreset() {
    const String name = askPresetName(translate("Enter Preset Name"), {});
    if (name.empty()) return;
    ColourGradient shown = current;
    // The range is taken from the fields because they may show the range of another preset. With 0
    // to 100 in `current` but 20 to 80 on display, the new preset gets 20 to 80.
    shown.start = start->value();
    shown.end = end->value();
    presets.create(name, shown);
    sharePreset(name);
}

void ColourMapPickerDialog::renamePreset() {
    const RCPtr<SetupItem> preset = sharedPreset();
    if (!preset) return;
    const String name = askPresetName(translate("Enter New Preset Name"), current.preset);
    if (name.empty()) return;
    presets.rename(*preset, name);
    sharePreset(name);
}

void ColourMapPickerDialog::deletePreset() {
    const RCPtr<SetupItem> preset = sharedPreset();
    if (!preset) return;
    const std::vector<String> users = ColourMapPresets::userNames(*preset);
    // With two or more references the command stops and names the users. With one or none it goes
    // on to ask for confirmation.
    if (users.size() > 1) {
        String message = translate("Cannot Delete Preset\n\n\"%0\" it is in use by multiple items:\n\n")
                             .arg(current.preset);
        for (const String& user : users) message += user + "\n";
        AppMessageBox(message, wxOK, this);
        return;
    }
    if (!confirmPresetLoss(translate("Delete Preset \"%0\"?").arg(current.preset), this)) return;
    // This reads the range and stops from the preset's item, so it has to happen before the item
    // is removed.
    const ColourGradient custom = withoutPreset(current, *preset);
    presets.remove(*preset);
    arePresetsModified = true;
    fillStyles();
    setValue(custom);
}

// The editor of breakpoints

void ColourMapPickerDialog::onEdit() {
    // There is at most one open editor; a second click brings it to the front.
    if (editor && !editor->hasEnded()) return editor->Raise();
    // Noted now and captured below, because the user can choose another style while the editor is
    // open.
    const bool isOfPreset = current.style == Style::SharedPreset;
    auto* const opened = new ColourMapEditorDialog(this);
    editor = opened;
    opened->setDestroyWhenEnded(true);
    // For a preset, the breakpoints come from the setup and not from `current`. If the preset
    // isn't found, the editor starts with a default gradient.
    opened->setValue(
        isOfPreset ? findColourGradient(setup->getInfoItem().get(), current.preset).value_or(ColourGradient())
                   : current);
    const auto apply = [this, opened, isOfPreset] {
        runGuarded(this, [&] { applyEdit(opened->gradient(), isOfPreset); });
    };
    opened->applied.connect(this, apply);
    // Both "Apply" and OK lead to `applyEdit`. After "Apply" the editor stays open, so this can
    // happen several times.
    opened->accepted.connect(this, apply);
    // This dialog is itself shown modally by the picker, and the editor has to accept input beside
    // it.
    qwx::gtk::ignoreModalDialogs(*opened);
    opened->Show();
}

void ColourMapPickerDialog::applyEdit(const ColourGradient& edited, bool isOfPreset) {
    const RCPtr<SetupItem> preset = sharedPreset();
    // An edit that began with a preset is dropped if the gradient uses none by now, for instance
    // because the preset was deleted meanwhile.
    if (isOfPreset && !preset) return;
    // The editor only edits range and stops: the gradient keeps its direction and options.
    ColourGradient result = current;
    result.start = edited.start;
    result.end = edited.end;
    result.stops = edited.stops;
    // With a preset, the edit becomes an undo step in the setup. A gradient with a built-in style
    // turns into a custom one, since its stops are now its own.
    if (preset) {
        presets.modify(*preset, result);
        arePresetsModified = true;
    } else if (result.style != Style::SharedPreset) {
        result.setStyle(Style::Custom);
    }
    setValue(result);
}
