/*
 * Lets the user edit where a CRC signal lies and how it is computed, and gathers the changes in
 * `config`, which is applied when the dialog is accepted. `showProfile` copies the selected
 * profile from `config` into the controls and `readDefinition` copies the controls back, so code
 * that switches or removes a profile has to read first and show afterwards. While code fills the
 * controls, `isUpdating` makes `matchKnownCrc` and `updatePreview` return early. Both work from
 * the values on screen, not from those stored in `config`.
 */
#include "can/transmit/can_transmit_crc_config_dialog.h"

#include "can/layout/can_message_view.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/known_crcs.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/cell_editors.h"

using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

// Known CRCs are numbered from 0 by their position in `knownCrcs()`, so -1 can't collide with one
// of them.
constexpr int customCrc = -1;
constexpr int hexadecimal = 16;
constexpr uint64_t largestPadByte = 0xFF;

// Hands back the window that it is given, with its own type, so that it can wrap a `new`
// expression in the constructor's initialiser list.
template <class Window>
Window* withCrcHelp(const std::string& key, Window* window) {
    return quor::withHelpId("CanTransmitCrcConfigDialog/" + key, window);
}

} // namespace

// Members are initialised in the order of their declaration in the header, so that order decides
// when each child window is created. It is also the default tab order in wxWidgets, so moving a
// member changes keyboard navigation.
CanTransmitCrcConfigDialog::CanTransmitCrcConfigDialog(wxWindow* parent, const CanTransmitSignal& crcSignal)
    : Dialog(parent, translate("Configure CAN CRC"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "CanTransmitCrcConfigDialog"),
      placeControls(this, crcSignal),
      profile(new qwx::DataBoundComboBox<int>(this)),
      addPreset(withCrcHelp("addPreset", new qwx::Button(this, FindThemedPng("plus")))),
      renamePreset(withCrcHelp("renamePreset", new qwx::Button(this, FindThemedPng("pencil")))),
      removePreset(withCrcHelp("removePreset", new qwx::Button(this, FindThemedPng("cross")))),
      knownCrc(new qwx::DataBoundComboBox<int>(this)),
      polynomial(new qwx::UIntEdit(this, 0, hexadecimal)),
      initialValue(new qwx::UIntEdit(this, 0, hexadecimal)),
      xorOut(new qwx::UIntEdit(this, 0, hexadecimal)),
      reflectInput(withCrcHelp("reflectInput", new qwx::CheckBox(this))),
      reflectOutput(withCrcHelp("reflectOutput", new qwx::CheckBox(this))),
      padByte(new qwx::UIntEdit(this, 0, hexadecimal)),
      preview(withCrcHelp("framePreview", new CanMessageView(this))),
      signal(crcSignal),
      config(crcSignal) {
    profile->appendItem(translate("Message-local"), CanTransmitCrcConfig::messageLocal);
    // The value of each item is the preset's index in `config`, which is what `onProfileChosen`
    // passes to `selectProfile`.
    for (int index = 0; index < config.presetCount(); ++index)
        profile->appendItem(config.presetName(index), index);
    knownCrc->appendItem(translate("Custom"), customCrc);
    // The value of each item is its position in `knownCrcs()`, because `onKnownCrcChosen` uses it
    // as a subscript.
    for (int index = 0; const KnownCrc& known : knownCrcs()) knownCrc->appendItem(known.name, index++);
    padByte->setRange(0, largestPadByte);
    preview->SetMinSize({280, 260});

    auto right = SizerChain::vertical();
    right.add(layOutRanges(), 1, wxEXPAND).add(preview, 1, wxEXPAND);
    auto buttons = SizerChain::horizontal();
    // The stretching spacer takes up the free width and so pushes OK and Cancel to the right.
    buttons.addSpacer(0, 1).add(withCrcHelp("ok", qwx::createOkButton(this)));
    buttons.add(withCrcHelp("cancel", qwx::createCancelButton(this)));
    auto sides = SizerChain::horizontal(2 * qwx::defaultBorder());
    sides.add(layOutDefinition(), 0, wxEXPAND).add(right, 1, wxEXPAND);
    auto content = SizerChain::vertical();
    content.add(sides, 1, wxEXPAND).add(buttons, 0, wxEXPAND);

    // The controls are filled before their handlers are connected. It must also come after
    // `layOutRanges`, because `showProfile` selects a row in the grid that is created there.
    showProfile();
    connectControls();
    setContent(content, {960, 560}, "CanTransmitCrcConfigDialog/geometry");
}

/// Detaches the model from the grid, which is destroyed later.
CanTransmitCrcConfigDialog::~CanTransmitCrcConfigDialog() {
    // Ending the edit and detaching the model can still cause signals from the grid. With the flag
    // set, their handlers return before they touch the preview.
    isUpdating = true;
    rangeEditor.grid().endEdit(false);
    // `ranges` serves the grid both as model and as editor factory. It is declared after
    // `rangeEditor` and hence destroyed before it, so both pointers have to be cleared here.
    rangeEditor.setEditorFactory(nullptr);
    rangeEditor.setModel(nullptr);
}

// ---- The windows

wxSizer* CanTransmitCrcConfigDialog::layOutDefinition() {
    auto place = SizerChain::flex(0, 2);
    placeControls.addTo(place);
    auto chooser = SizerChain::flex(0, 2);
    addLabelledControl(chooser, "preset", profile);
    auto numbers = SizerChain::flex(0, 2);
    addLabelledControl(numbers, "knownCrc", knownCrc);
    addLabelledControl(numbers, "polynomial", polynomial);
    addLabelledControl(numbers, "initialValue", initialValue);
    addLabelledControl(numbers, "xorOut", xorOut);
    // The empty cell takes the place of a label, so that the two check boxes line up with the
    // edits in the second column.
    numbers.addSpacer(0).add(SizerChain::horizontal().add(reflectInput).add(reflectOutput));
    addLabelledControl(numbers, "padByte", padByte);

    auto column = SizerChain::vertical();
    column.add(place.growColumn(1), 0, wxEXPAND)
        .add(new qwx::LabelDivider(this, translate("CRC")), 0, wxEXPAND);
    column.add(chooser.growColumn(1), 0, wxEXPAND);
    column.add(SizerChain::horizontal().add(addPreset, 1).add(renamePreset, 1).add(removePreset, 1), 0,
               wxEXPAND);
    return column.add(numbers.growColumn(1), 0, wxEXPAND).build();
}

wxSizer* CanTransmitCrcConfigDialog::layOutRanges() {
    using Editor = qwx::GenericModelEditor;
    using Action = Editor::Action;
    addRangeColumn("Start byte (inclusive)", &CanTransmitCrcRange::start);
    addRangeColumn("End byte (exclusive)", &CanTransmitCrcRange::end);
    ranges.traits().closeAfterEdit = true;
    rangeEditor.setIcon(Action::Add, FindThemedPng("plus"));
    rangeEditor.setIcon(Action::Remove, FindThemedPng("cross"));
    rangeEditor.setIcon(Action::Up, FindThemedPng("arrow-up"));
    rangeEditor.setIcon(Action::Down, FindThemedPng("arrow-down"));
    wxSizer* const list = rangeEditor.create(
        this, Editor::AddButton | Editor::RemoveButton | Editor::UpButton | Editor::DownButton |
                  Editor::ButtonTexts | Editor::Header | Editor::EditOnTyping);
    // One object plays both roles: it supplies the rows, and through its column traits the
    // editors. The destructor has to undo both calls.
    rangeEditor.setModel(&ranges);
    rangeEditor.setEditorFactory(&ranges);
    rangeEditor.grid().setSelectionMode(qwx::SelectionMode::CellOrRows);
    // `selectedRange` looks at the first selected row only, which fits a grid that allows a single
    // selection.
    rangeEditor.grid().setSelectionPolicy(qwx::SelectionPolicy::Single);
    withCrcHelp("ranges", &rangeEditor.grid());
    // Adding and removing go through the dialog, which first stores the open edit and afterwards
    // moves the selection. The up and down buttons below get no handler here, only a help id.
    withCrcHelp("addRange", rangeEditor.button(Action::Add))->clicked.connect(this, [this] { onAddRange(); });
    withCrcHelp("removeRange", rangeEditor.button(Action::Remove))->clicked.connect(this, [this] {
        onRemoveRange();
    });
    withCrcHelp("moveRangeUp", rangeEditor.button(Action::Up));
    withCrcHelp("moveRangeDown", rangeEditor.button(Action::Down));

    // By this rule, a range from -2 to 0 covers bytes 6 and 7 in a frame with a DLC of 8, and
    // bytes 2 and 3 in a frame with a DLC of 4.
    auto* const note = new qwx::Label(
        this, translate("Start is inclusive; end is exclusive. Negative offsets are relative to DLC; end 0 "
                        "means DLC."));
    note->setWrapToWidth(true);
    auto column = SizerChain::vertical();
    column.add(new qwx::LabelDivider(this, translate("Ordered byte ranges")), 0, wxEXPAND);
    return column.add(list, 1, wxEXPAND).add(note, 0, wxEXPAND).build();
}

// Both columns differ only in the member of the range that they show, so a member pointer is
// captured by the getter and by the editor's setter.
void CanTransmitCrcConfigDialog::addRangeColumn(const char* title, int32_t CanTransmitCrcRange::* field) {
    auto& column = ranges.traits().columns.emplace_back();
    column.text = translate(title);
    column.sizeText = column.text + "XX";
    column.textGetter = [field](const CanTransmitCrcRange& range) {
        return quor::formatInteger(range.*field);
    };
    column.editorFactory = [this, field](const CanTransmitCrcRange& range,
                                         const quor::FieldTraitsEditorParams& cell) {
        // The setter keeps the row number and not a reference to the range, since a reference
        // would dangle once the rows are reallocated. The check on the row count drops a value
        // that arrives after its row has gone.
        const auto set = [this, field, row = cell.index.row()](int byte) {
            if (row < ranges.rowCount()) ranges.rows()[row].*field = byte;
            updatePreview();
        };
        // The full range of `int32_t` is allowed because negative offsets have a meaning.
        return quor::createSpinBox(cell, INT32_MIN, INT32_MAX, range.*field, set);
    };
}

void CanTransmitCrcConfigDialog::connectControls() {
    using Self = CanTransmitCrcConfigDialog;
    const auto match = [this] { matchKnownCrc(); };
    const auto redraw = [this] { updatePreview(); };
    // The width is connected twice, here and to `redraw` below, because it both helps to identify
    // a known CRC and changes the bits drawn in the preview.
    placeControls.width->valueChanged.connect(this, match);
    for (qwx::UIntEdit* const edit : {polynomial, initialValue, xorOut})
        edit->textChanged.connect(this, match);
    for (qwx::CheckBox* const box : {reflectInput, reflectOutput}) box->clicked.connect(this, match);
    placeControls.width->valueChanged.connect(this, redraw);
    placeControls.startBit->valueChanged.connect(this, redraw);
    placeControls.byteOrder->valueChanged.connect(this, redraw);
    rangeEditor.grid().selectionChanged.connect(this, redraw);
    ranges.changed.connect(this, redraw);

    profile->valueChanged.connect(this, &Self::onProfileChosen);
    knownCrc->valueChanged.connect(this, &Self::onKnownCrcChosen);
    addPreset->clicked.connect(this, &Self::onNewPreset);
    renamePreset->clicked.connect(this, &Self::onRenamePreset);
    removePreset->clicked.connect(this, &Self::onRemovePreset);
}

// Catches `quor::Exception` alone; other exceptions pass through to the caller. A false result
// tells the caller to leave the controls as they are.
bool CanTransmitCrcConfigDialog::attempt(const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (const quor::Exception& refusal) {
        showAppMessageBox(refusal.message(), wxOK, this);
        return false;
    }
}

// ---- Controls and profile

CanTransmitCrcDefinition CanTransmitCrcConfigDialog::shownDefinition() const {
    // The values are matched to the members of the definition by position, so this order must
    // follow the struct. The cast keeps only the low 8 bits, so 0x1FF would become 0xFF, which is
    // why `readDefinition` checks the pad byte before it stores the result.
    return {polynomial->value(),       initialValue->value(),     xorOut->value(), reflectInput->GetValue(),
            reflectOutput->GetValue(), uint8_t(padByte->value()), ranges.rows()};
}

bool CanTransmitCrcConfigDialog::readDefinition() {
    // Ends an edit that is still open in the grid, so that the ranges are read after it and not in
    // the middle of it.
    rangeEditor.endEdit();
    // Returns before the assignment, so the definition in `config` stays unchanged when the pad
    // byte is refused.
    if (padByte->value() > largestPadByte) return false;
    config.definition() = shownDefinition();
    return true;
}

void CanTransmitCrcConfigDialog::showProfile() {
    {
        // The block limits the life of this guard. `matchKnownCrc` and `updatePreview` return at
        // once while the flag is set, so they have to be called after the closing brace.
        const quor::ValueScope updating(isUpdating, true);
        profile->selectValue(config.profile());
        showNumbers(config.definition());
        padByte->setValue(config.definition().padByte);
        ranges.assign(config.definition().ranges);
        selectRange(0);
    }
    profile->Enable(!config.hasRemovedPreset());
    removePreset->Enable(config.isStoredPreset());
    matchKnownCrc();
    updatePreview();
}

// Leaves the pad byte and the ranges alone, so that choosing a known CRC doesn't discard them. The
// guard keeps `matchKnownCrc` from running between the assignments, when the controls hold a
// mixture of old and new numbers.
void CanTransmitCrcConfigDialog::showNumbers(const CanTransmitCrcDefinition& definition) {
    const quor::ValueScope updating(isUpdating, true);
    polynomial->setValue(definition.polynomial);
    initialValue->setValue(definition.initialValue);
    xorOut->setValue(definition.xorOut);
    reflectInput->SetValue(definition.reflectInput);
    reflectOutput->SetValue(definition.reflectOutput);
}

void CanTransmitCrcConfigDialog::matchKnownCrc() {
    if (isUpdating) return;
    // Selecting an item here must not count as a choice by the user, or `onKnownCrcChosen` would
    // write numbers back into the controls. If no known CRC has this width and these parameters,
    // the list shows "Custom".
    const quor::ValueScope updating(isUpdating, true);
    knownCrc->selectValue(findKnownCrc(placeControls.place().width, shownDefinition()).value_or(customCrc));
}

void CanTransmitCrcConfigDialog::updatePreview() {
    if (isUpdating || !signal) return;
    const int dlc = signal.message().payloadLength();
    const int own = signal.item()->indexInGroup();
    // The preview works on a copy of the layout. Only the CRC's own field gets the bits from the
    // controls, and the message keeps its old place until the dialog is accepted.
    CanMessageLayout layout = signal.message().layout();
    layout.fields.at(own).bits = placeControls.place().bits();
    preview->setMessage(std::move(layout));
    preview->setSelectedSignal(own);
    const std::optional<int> row = selectedRange();
    const std::vector<int> covered = crcRangesBytes(ranges.rows(), dlc);
    // The first list holds the bytes of all ranges, the second those of the selected range.
    // Without a selection the second list is empty.
    preview->setHighlightBytes(covered, row ? crcRangeBytes(ranges.rows()[*row], dlc) : std::vector<int>());
}

std::optional<int> CanTransmitCrcConfigDialog::selectedRange() const {
    const std::vector<int> rows = rangeEditor.selection().rows();
    // The selection can name a row that no longer exists, so it is checked against the row count
    // before a caller uses it as a subscript.
    if (rows.empty() || rows.front() >= ranges.rowCount()) return {};
    return rows.front();
}

void CanTransmitCrcConfigDialog::selectRange(int row) {
    if (ranges.rowCount() == 0) return;
    // A row past the end becomes the last row. If row 2 of three rows has been removed, two rows
    // remain and min(2, 1) selects row 1.
    const quor::ModelSelection selection(quor::ModelIndex(std::min(row, ranges.rowCount() - 1), 0));
    rangeEditor.grid().setModelSelection(selection);
    rangeEditor.grid().ensureSourceSelectionVisible(selection);
}

// ---- Commands

void CanTransmitCrcConfigDialog::onProfileChosen(int index) {
    if (isUpdating || index == config.profile()) return;
    // The controls still belong to the old profile, so they are stored before `selectProfile`
    // changes which definition `config` hands out. If they are refused, the list goes back to the
    // old profile; a signal from that ends at the comparison above.
    if (!readDefinition()) return void(profile->selectValue(config.profile()));
    config.selectProfile(index);
    showProfile();
}

void CanTransmitCrcConfigDialog::onKnownCrcChosen(int index) {
    if (isUpdating) return;
    if (index != customCrc) {
        // Starts from an empty definition and shows only its numbers, so the pad byte and ranges
        // on screen are kept.
        showNumbers(knownCrcs()[index].appliedTo({}));
        placeControls.width->setValue(knownCrcs()[index].width);
    }
    // Choosing "Custom" changes no number. If the numbers still belong to a known CRC, this
    // selects that CRC again.
    matchKnownCrc();
}

String CanTransmitCrcConfigDialog::askForPresetName(const char* caption, const String& name) {
    return qwx::textInputDialog(translate("Enter a name for the shared CRC preset"), name,
                                FindThemedPng("label"), this, translate(caption));
}

void CanTransmitCrcConfigDialog::onNewPreset() {
    if (!readDefinition()) return;
    // Indices of stored presets end at `presetCount() - 1`, so with three presets the suggested
    // name is the one that `config` gives for index 3.
    const String name = askForPresetName("New CRC Preset", config.presetName(config.presetCount()));
    if (name.empty() || !attempt([&] { config.addPreset(name); })) return;
    profile->setItemText(config.profile(), translate("New: %0").arg(name));
    showProfile();
}

void CanTransmitCrcConfigDialog::onRenamePreset() {
    if (config.profile() == CanTransmitCrcConfig::messageLocal)
        return void(showAppMessageBox(translate("Select a shared CRC preset to rename"), wxOK, this));
    // Renaming neither reads nor reloads the controls, so edits that aren't stored yet stay on
    // screen.
    const String name = askForPresetName("Rename CRC Preset", config.presetName(config.profile()));
    if (!name.empty() && attempt([&] { config.renamePreset(name); }))
        profile->setItemText(config.profile(), name);
}

void CanTransmitCrcConfigDialog::onRemovePreset() {
    // `showProfile` overwrites all controls, so it runs only after the values have been stored and
    // the removal has succeeded.
    if (readDefinition() && attempt([this] { config.removePreset(); })) showProfile();
}

void CanTransmitCrcConfigDialog::onAddRange() {
    if (!readDefinition()) return;
    // The new row exists only in `ranges` at first. It reaches `config` with the next call of
    // `readDefinition`, at the latest on OK.
    ranges.append({});
    selectRange(ranges.rowCount() - 1);
    updatePreview();
}

void CanTransmitCrcConfigDialog::onRemoveRange() {
    // The row is noted before `readDefinition` ends the open edit.
    const std::optional<int> row = selectedRange();
    if (!readDefinition() || !row) return;
    ranges.eraseRow(*row);
    selectRange(*row);
    updatePreview();
}

void CanTransmitCrcConfigDialog::accept() {
    placeControls.commit();
    config.place = placeControls.place();
    const auto write = [this] {
        // Throwing turns a refused pad byte into the same path as a failure in `apply`: `attempt`
        // shows the text and returns false, and the dialog stays open for a correction.
        if (!readDefinition()) throw quor::Exception(CanTransmitCrcConfig::invalidText());
        config.apply();
    };
    if (attempt(write)) endDialog(wxID_OK);
}
