/*
 * Shows the entries of a selector as rows of a grid and writes edits back to the setup.
 * setSelector chooses the selector, and rebind shows its group of entries again after changes of
 * the setup. Number and blink cells are written by setEntryNumbers, graphics by setGraphicOfRow,
 * which may first ask the user to resize; both make a step of the setup and work on the selector's
 * unshared item. Rows are therefore found again by their index, and pointers are checked after
 * calls that may destroy things.
 */
#include "graphics/bitmaps/graphic_selector_model.h"

#include <algorithm>

#include <wx/dc.h>

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/graphic_model_renderer.h"
#include "graphics/bitmaps/graphic_picker.h"
#include "graphics/bitmaps/graphic_resize_dialog.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "setup/channels/channel_limits.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/windows/run_guarded.h"

using quor::GuardedPtr;
using quor::RCPtr;
using quor::String;
using quor::translate;
using quor::ValueRole;
using quor::Variant;

namespace {

double entryNumber(const RCPtr<SetupItem>& entry, uint16_t vid) {
    return entry->getValueOr<double>(vid, 0);
}

bool isDefaultEntry(const RCPtr<SetupItem>& entry) {
    return entry->indexInGroup() == 0;
}

// Blinking isn't stored by itself but follows from the times. One of them other than 0 is enough,
// so times of 0 and 0.5 blink and two zeros don't. A missing time counts as 0.
bool entryBlinks(const RCPtr<SetupItem>& entry) {
    return !isDefaultEntry(entry) &&
           (entryNumber(entry, VID_ON_TIME) != 0 || entryNumber(entry, VID_OFF_TIME) != 0);
}

// A cell that doesn't apply can be selected but not edited, and getText shows it as a dash.
int entryCellFlags(bool applies, int use = quor::ModelFlag::Editable) {
    return quor::ModelFlag::Selectable | (applies ? use : quor::ModelFlag::Greyed);
}

bool setEntryNumbers(const GuardedPtr<GraphicSourceInput>& selector, const RCPtr<SetupItem>& row,
                     std::initializer_list<uint16_t> vids, double value) {
    if (!selector || !row->isValid() || !selector->entryItem(row->indexInGroup())) return false;
    // Unsharing may give the selector another item, and then row no longer belongs to it. So the
    // index is read first and the entry is looked up in the unshared item.
    const int index = row->indexInGroup();
    runAsStep(row->getSetup(), translate("Modify Graphic Selector"), [&] {
        const RCPtr<SetupItem> entry = selector->unsharedSelectorItem()->itemAt(TID_GROUP, index);
        for (const uint16_t vid : vids) entry->insertValueT<double>(vid, value);
    });
    return true;
}

} // namespace

// ---- Columns

GraphicSelectorModel::GraphicSelectorModel() {
    // Columns stand in the order in which they are added, and Place values are used as positions
    // too, so the number of columns added before the graphics has to match MainGraphic. The column
    // id is separate: the duration column has position 5 and id 6.
    addEntryColumn(0, "Index", translate("Index")).textGetter = [](const Row& entry) {
        return isDefaultEntry(entry) ? String(translate("Default"))
                                     : quor::formatInteger(entry->indexInGroup());
    };
    addChannelValueColumn();
    addBlinkColumn();
    const auto whileBlinking = [](const Row& entry) { return entryCellFlags(entryBlinks(entry)); };
    addNumberColumn(3, "OnTime", translate("On\nTime"), VID_ON_TIME).flagsGetter = whileBlinking;
    addNumberColumn(4, "OffTime", translate("Off\nTime"), VID_OFF_TIME).flagsGetter = whileBlinking;
    Column& duration = addNumberColumn(6, "MaxDuration", translate("Max\nDuration"), VID_DURATION);
    duration.flagsGetter = [](const Row& entry) { return entryCellFlags(!isDefaultEntry(entry)); };
    duration.secondTextGetter = [](const Row&) { return translate("A value of 0 disables Max Duration"); };
    addGraphicColumn(MainGraphic, "Graphic", translate("Graphic"));
}

ItemListModel::Column& GraphicSelectorModel::addEntryColumn(int id, const char* helpKey,
                                                            const String& title) {
    Column& column = addColumn(title);
    column.columnId = id;
    column.helpId = std::string("GraphicSelectorModel/") + helpKey;
    return column;
}

ItemListModel::Column& GraphicSelectorModel::addNumberColumn(int id, const char* helpKey, const String& title,
                                                             uint16_t vid) {
    Column& column = addEntryColumn(id, helpKey, title);
    column.roleGetters[ValueRole::Value] = [vid](const Row& entry) {
        return Variant(entryNumber(entry, vid));
    };
    column.roleSetters[ValueRole::Value] = [this, vid](const Row& entry, const Variant& value) {
        const std::optional<double> number = value.tryDouble();
        return number && setEntryNumbers(selector, entry, {vid}, *number);
    };
    // The editor keeps the selector for which it was opened, so a value that arrives late doesn't
    // go to a selector shown since. The role setter above uses the present one.
    column.editorFactory = [this, vid](const Row& entry, const quor::FieldTraitsEditorParams& cell) {
        return quor::createDoubleEdit(
            cell, entryNumber(entry, vid),
            [edited = selector, entry, vid](double value) { setEntryNumbers(edited, entry, {vid}, value); });
    };
    return column;
}

void GraphicSelectorModel::addChannelValueColumn() {
    const auto kindOf = [](const GuardedPtr<GraphicSourceInput>& edited) {
        return edited ? inputKind(edited->item()) : quor::units::NumberKind();
    };
    Column& column = addNumberColumn(1, "ChannelValue", translate("Channel\nValue"), VID_DOUBLE);
    column.textGetter = [this, kindOf](const Row& entry) {
        return textWithUnit(entryNumber(entry, VID_DOUBLE), kindOf(selector));
    };
    column.editorFactory = [this, kindOf](const Row& entry, const quor::FieldTraitsEditorParams& cell) {
        const double shown = entryNumber(entry, VID_DOUBLE);
        // The editor takes whole numbers from 0: a negative value starts as 0 and 12.7 as 12. The
        // limit of 1e19 keeps the conversion in the range of 64 bits, which ends near 1.8e19.
        wxWindow* const edit =
            quor::createUIntEdit(cell, shown > 0 ? uint64_t(std::min(shown, 1e19)) : 0,
                                 [edited = selector, entry](uint64_t value) {
                                     setEntryNumbers(edited, entry, {VID_DOUBLE}, double(value));
                                 });
        qwx::setNumberKind(*edit, [kindOf, edited = selector] { return kindOf(edited); });
        return edit;
    };
}

void GraphicSelectorModel::addBlinkColumn() {
    Column& column = addEntryColumn(2, "EnableBlink", translate("Enable\nBlink"));
    column.flagsGetter = [](const Row& entry) {
        return entryCellFlags(!isDefaultEntry(entry), quor::ModelFlag::CheckBox);
    };
    column.bindCheck([](const Row& entry) { return Variant(entryBlinks(entry)); },
                     [this](const Row& entry, const Variant& value) {
                         // Checking sets both times to 1 and clearing sets both to 0, in one step,
                         // so earlier times aren't kept. The default entry is refused, and so is a
                         // value that gives no Boolean.
                         const std::optional<bool> isOn = value.tryBool();
                         return isOn && !isDefaultEntry(entry) &&
                                setEntryNumbers(selector, entry, {VID_ON_TIME, VID_OFF_TIME}, *isOn ? 1 : 0);
                     });
}

void GraphicSelectorModel::addGraphicColumn(Place place, const char* helpKey, const String& title) {
    Column& column = addEntryColumn(place + 1, helpKey, title);
    column.secondTextGetter = [this, place](const Row& entry) {
        const GuardedPtr<Graphic> graphic = graphicOfRow(entry->indexInGroup(), place);
        return graphic ? graphic->filePath().displayText() : String();
    };
    column.drawCell = [this, place](const Row& entry, const quor::FieldTraitsDrawParams& cell) {
        cell.renderer.prepare(cell.info);
        cell.renderer.drawParts(cell.info, qwx::IGridCellRenderer::Background);
        cell.info.dc->SetTextForeground(cell.info.textColour);
        drawGraphicPreview(*cell.info.dc, cell.info.bounds, graphicOfRow(entry->indexInGroup(), place).get());
        return true;
    };
    column.editorFactory = [this, place](const Row& entry, const quor::FieldTraitsEditorParams& cell) {
        return createPicker(entry, place, cell);
    };
}

wxWindow* GraphicSelectorModel::createPicker(const Row& entry, Place place,
                                             const quor::FieldTraitsEditorParams& cell) {
    if (!selector) return nullptr;
    auto* const picker = new GraphicPickerLarge(cell.parent);
    picker->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    picker->attach(entry->getSetup().shared_from_this());
    picker->setRequiredSize(selector->firstGraphicSize());
    const auto showGraphic = [this, picker, entry, place, self = quor::Guard(this)] {
        if (self.isAlive() && entry->isValid())
            picker->setGraphic(graphicOfRow(entry->indexInGroup(), place));
    };
    showGraphic();
    // Merging graphics may give the entry another graphic.
    entry->getSetup().eventsTold.connect(picker, showGraphic);
    picker->changed.connect(this, [this, picker, entry, place](const GuardedPtr<GraphicSource>& picked) {
        if (!entry->isValid()) return;
        // Setting the graphic may replace the entry's item, so its row is kept for showing the
        // result.
        const int row = entry->indexInGroup();
        // A dialog may run below, and the model or the picker may be destroyed meanwhile. Each of
        // the two is asked before it is used again, and the dialog gets the top window as its
        // parent, not the picker.
        const quor::Guard self(this);
        const quor::Guard editor(picker);
        wxWindow* const top = wxGetTopLevelParent(picker);
        bool isSet = false;
        runGuarded(
            top, [&] { isSet = setGraphicOfRow(row, place, picked ? picked->graphicAt(0) : nullptr, top); });
        if (!editor.isAlive()) return;
        if (!isSet) picker->refuse();
        if (self.isAlive()) picker->setGraphic(graphicOfRow(row, place));
    });
    return picker;
}

void GraphicSelectorModel::setAltGraphicsShown(bool isShown) {
    // The alternate column is the last one, so its presence shows in the column count and pop_back
    // removes the right one. The signal is emitted after the change.
    if (isShown == (columnCount() > AltGraphic)) return;
    if (isShown)
        addGraphicColumn(AltGraphic, "AltGraphic", translate("Alt Graphic"));
    else
        traits().columns.pop_back();
    (isShown ? columnsInserted : columnsRemoved).emit(quor::ModelIndex(), int(AltGraphic), int(AltGraphic));
    notifyChanged();
}

void GraphicSelectorModel::updateDisabledColour(quor::ColourRgba background) {
    const int luminance = int(0.299 * background.red + 0.587 * background.green + 0.114 * background.blue);
    const int contrast = luminance < 128 ? 255 : 0;
    // Goes a hundredth of the way, away from the background's brightness: 255 becomes 252 on
    // white, and 0 becomes 2 on black. Opaque stays opaque.
    const auto towards = [](int from, int to) { return uint8_t(from + (to - from) * 0.01); };
    traits().greyedColour = {towards(background.red, contrast), towards(background.green, contrast),
                             towards(background.blue, contrast), towards(background.alpha, 255)};
}

String GraphicSelectorModel::getText(const quor::ModelIndex& index, ValueRole role) const {
    const bool isDash = role == ValueRole::Text && (getFlags(index) & quor::ModelFlag::Greyed);
    return isDash ? String("-") : ItemListModel::getText(index, role);
}

// ---- The selector

void GraphicSelectorModel::setSelector(const GuardedPtr<GraphicSourceInput>& newSelector) {
    // The old connection ends first, so that a former setup can't call rebind. The call of rebind
    // below also runs for a null selector and leaves the model without entries.
    setupEvents.disconnect();
    selector = newSelector;
    if (selector && selector->item()->isValid())
        setupEvents = selector->item()->getSetup().eventsTold.connect(this, &GraphicSelectorModel::rebind);
    rebind();
}

/// Shows the present entries. Called after all changes of the setup, as the group of entries doesn't notice
/// changed graphics.
void GraphicSelectorModel::rebind() {
    const RCPtr<SetupItem> sensor = selector ? selector->selectorItem() : nullptr;
    setGroup(sensor ? sensor->getGroup(TID_GROUP) : nullptr);
    refresh();
}

GuardedPtr<Graphic> GraphicSelectorModel::graphicOfRow(int row, Place column) const {
    if (!selector) return nullptr;
    return column == AltGraphic ? selector->altGraphicAt(row) : selector->graphicAt(row);
}

bool GraphicSelectorModel::needsResize(int row, const Graphic& graphic) const {
    // The first graphic sets the size for the others. If it has 32 x 32, a new one of 48 x 48 has
    // to be resized, unless the row holds the only graphic, which may bring in a new size. No
    // resize is needed if there is no size yet. The selector mustn't be null here.
    const wxSize size = selector->firstGraphicSize();
    return size != wxSize() && size != graphic.size() && !selector->isOnlyGraphic(row);
}

bool GraphicSelectorModel::setGraphicOfRow(int row, Place column, GuardedPtr<Graphic> graphic,
                                           wxWindow* window) {
    // The dialog lets events run, so the model may show another selector when it returns. The one
    // for which the choice was made is kept, and the pointers and the entry are checked again
    // before the step.
    const GuardedPtr<GraphicSourceInput> edited = selector;
    if (!edited || !isEditable()) return false;
    std::optional<RescaledPicture> rescaled;
    if (graphic && needsResize(row, *graphic)) {
        rescaled = askRescaledPicture(window, translate("Resize Graphic for Selector"), *graphic,
                                      edited->firstGraphicSize());
        if (!rescaled || !graphic) return false;
    }
    if (!edited || !edited->entryItem(row)) return false;
    Setup& setup = edited->item()->getSetup();
    runAsStep(setup, translate("Modify Graphic Selector"), [&] {
        if (rescaled)
            graphic = setup.part<GraphicModel>()
                          .addRescaledGraphic(rescaled->params, *graphic, rescaled->picture)
                          ->graphicAt(0);
        // Called for its effect: the setters below then change an item that this selector doesn't
        // share.
        edited->unsharedSelectorItem();
        if (column == AltGraphic)
            edited->setAltGraphic(row, graphic);
        else
            edited->setGraphic(row, graphic);
    });
    return true;
}

bool GraphicSelectorModel::eraseSelection(const quor::ModelSelection& selection) {
    if (!selector || !isEditable()) return false;
    const std::vector<int> erased = selection.rows();
    return runAsStep(selector->item()->getSetup(), translate("Delete Graphic Selector Item"), [&] {
        bool isAnyGone = false;
        // Goes from the last row to the first, so the remaining numbers stay right: with 1 and 3
        // erased, 3 goes first and 1 keeps its place. The other way round, 3 would by then be the
        // old row 4. The operator |= still calls deleteEntry after an earlier success.
        for (auto row = erased.rbegin(); row != erased.rend(); ++row)
            isAnyGone |= selector->deleteEntry(*row);
        return isAnyGone;
    });
}
