/*
 * Lets the user pick a graphic source for a setup, as one line of text or as a large preview.
 * Every pick by the user ends in take, which shows the source and then emits the signal, while the
 * setters only change what is shown. Dialogs, loading and receivers of the signal can run for long
 * or destroy the picker, so the commands hold a guard on it and test that before they touch
 * members again. The derived classes supply showSource, which the base calls whenever the source
 * or the setup's state changes.
 */
#include "graphics/bitmaps/graphic_picker.h"

#include <wx/dcclient.h>
#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model_renderer.h"
#include "graphics/bitmaps/graphic_picker_dialog.h"
#include "graphics/bitmaps/graphic_resize_dialog.h"
#include "graphics/bitmaps/image_file_dialogs.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/button_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/run_guarded.h"

using quor::GuardedPtr;
using quor::String;
using quor::translate;

namespace {

// The button is square and grows with the GUI font: a line height of 16 gives a side of 24.
void addPickerButton(GraphicPickerBase& picker, wxSizer& sizer, const qwx::Icon& icon, const String& tip,
                     void (GraphicPickerBase::*command)()) {
    auto* const button = new qwx::Button(&picker, icon);
    const int side = qwx::guiFontLineHeight() + 8;
    button->SetMinSize({side, side});
    button->SetToolTip(tip);
    button->clicked.connect(&picker, command);
    sizer.Add(button, 0, wxEXPAND);
}

} // namespace

// ---- GraphicPickerBase

GraphicPickerBase::GraphicPickerBase(wxWindow* parent) : Panel(parent) {
    // Stays disabled until attach finds a list to choose from.
    Disable();
}

void GraphicPickerBase::addButtons(wxSizer& sizer) {
    addPickerButton(*this, sizer, FindThemedPng("update"), translate("Reload"), &GraphicPickerBase::reload);
    addPickerButton(*this, sizer, FindThemedPng("folder-open"), translate("Open"),
                    &GraphicPickerBase::openFile);
    addPickerButton(*this, sizer, FindThemedPng("cross"), translate("Clear"), &GraphicPickerBase::clear);
}

void GraphicPickerBase::attach(std::shared_ptr<Setup> newSetup, GraphicSourceModel* list) {
    // Has to happen before the member is replaced, or the old setup would go on calling
    // showSource.
    if (setup) setup->eventsTold.disconnect(this);
    setup = std::move(newSetup);
    // Without a setup there is no list either, even if one was passed, and the picker gets
    // disabled below.
    model = !setup ? nullptr : list ? list : setup->findPart<GraphicModel>().get();
    if (setup) setup->eventsTold.connect(this, &GraphicPickerBase::showSource);
    Enable(bool(model));
    // Drops the shown source, as it may belong to the previous setup. Callers therefore have to
    // set a source after attaching, not before.
    setSource(nullptr);
}

// Replaces an empty pointer, so the callers here can use the result without a test.
GuardedPtr<GraphicSource> GraphicPickerBase::source() const {
    return current ? current : nullGraphicSource();
}

// Doesn't emit the signal, so an editor can show a property's value without writing it back.
void GraphicPickerBase::setSource(const GuardedPtr<GraphicSource>& source) {
    current = source;
    showsMultiple = false;
    showSource();
}

void GraphicPickerBase::setGraphic(const GuardedPtr<Graphic>& graphic) {
    setSource(model && graphic ? model->sourceForItem(graphic->item()) : nullptr);
}

void GraphicPickerBase::setMultiple() {
    showsMultiple = true;
    showSource();
}

// The flag is reset before the signal is emitted, because receivers set it through refuse while
// the signal runs, and loadFile reads it afterwards. Nothing may follow the emit, as a receiver
// may destroy the picker.
void GraphicPickerBase::take(GuardedPtr<GraphicSource> picked) {
    setSource(picked);
    isRefused = false;
    changed.emit(picked);
}

void GraphicPickerBase::selectGraphic() {
    if (!model) return;
    const quor::Guard self(this);
    const std::shared_ptr<Setup> keptSetup = setup; // the dialog shows the setup's graphics
    GuardedPtr<GraphicSource> chosen;
    {
        GraphicPickerDialog dialog(wxGetTopLevelParent(this), *model, translate("Select Graphic"),
                                   requiredSize);
        // With differing sources there is no single one to preselect.
        if (!showsMultiple) dialog.select(current);
        if (dialog.ShowModal() == wxID_OK) chosen = dialog.chosen();
    }
    // By now the dialog is destroyed, so receivers of the signal don't run under it. The choice
    // had to be read before that.
    if (chosen && self.isAlive()) take(chosen);
}

void GraphicPickerBase::openFile() {
    if (!model) return;
    const quor::Guard self(this);
    std::optional<String> path;
    runGuarded(this, [&] { path = askOpenImageFile(source()->displayName()); });
    if (path && self.isAlive()) loadFile(*path);
}

// Import and pick share one step on the setup. It is cancelled if nothing was added or if a
// receiver refused the source, which takes the new graphic back. Whether the picker is alive is
// tested before the flag is read, since the flag is a member.
void GraphicPickerBase::loadFile(const String& path) {
    if (!model) return;
    const quor::Guard self(this);
    runGuarded(wxGetTopLevelParent(this), [&] {
        SetupDragStep step(*setup, translate("Load graphic"));
        const GuardedPtr<GraphicSource> added = importFile(path);
        if (added && self.isAlive()) take(added);
        if (!added || (self.isAlive() && isRefused)) step.cancel();
    });
}

// A file whose name the setup already knows gets its picture loaded from the known source and
// added under that name. Other files are loaded as a temporary graphic, which joins the setup
// directly if it fits the screen, and otherwise after the user has chosen how to rescale it. After
// each wait, the picker and the list are tested again.
GuardedPtr<GraphicSource> GraphicPickerBase::importFile(const String& path) {
    const GuardedPtr<GraphicModel> graphics = &model->graphicModel();
    const wxSize screen(setup->getDisplayType().width, setup->getDisplayType().height);
    const quor::Guard self(this);
    // Found in advance, as this picker may be gone when the later dialogs need a parent.
    wxWindow* const top = wxGetTopLevelParent(this);
    if (const String name = graphics->nameOfFile(path); graphics->findGraphic(name)) {
        const auto picture = loadPicture(top, graphics->sourceOf(name));
        return picture && self.isAlive() && graphics ? graphics->addPicture(name, *picture) : nullptr;
    }
    // Copies the path, so that the loader doesn't depend on the caller's string.
    const auto load = [path] { return Graphic::temporaryFromFile(path); };
    // An aborted load and one without a result both become a null pointer here.
    std::unique_ptr<Graphic> temporary =
        runUnlessAborted(top, translate("Loading graphic"), load).value_or(nullptr);
    if (!temporary || !self.isAlive() || !graphics) return nullptr;
    // Both sides have to fit. On a screen of 320 x 240, a picture of exactly that size is added as
    // it is, while one of 321 x 100 goes to the resize dialog.
    if (temporary->width() <= screen.x && temporary->height() <= screen.y)
        return graphics->addTemporary(std::move(temporary));

    const auto rescaled = askRescaledPicture(top, translate("Resize to fit screen"), *temporary, screen);
    if (!rescaled || !self.isAlive() || !graphics) return nullptr;
    return graphics->addRescaledGraphic(rescaled->params, *temporary, rescaled->picture);
}

void GraphicPickerBase::reload() {
    // Multiple sources count as no graphic, so reloading does nothing then.
    const GuardedPtr<Graphic> graphic = showsMultiple ? nullptr : source()->graphicAt(0);
    if (!graphic) return;
    wxWindow* const top = wxGetTopLevelParent(this);
    if (!graphic->hasSource()) {
        const GraphicFilePath file(graphic->sourceFileName());
        AppMessageBox(translate("Source file could not be found: %0").arg(file.displayText()), wxOK, top);
        return;
    }
    runGuarded(top, [&] {
        // The graphic is tested again after loading, as it may have been deleted in the meantime.
        if (const auto picture = loadPicture(top, graphic->source()); picture && graphic)
            graphic->reloadFrom(*picture);
    });
}

void GraphicPickerBase::clear() {
    // Emits nothing if no graphic is shown already. With multiple sources it does emit, so that
    // all edited objects can be cleared.
    if (showsMultiple || source() != nullGraphicSource()) take(nullGraphicSource());
}

// ---- GraphicPicker

GraphicPicker::GraphicPicker(wxWindow* parent, long style)
    : GraphicPickerBase(parent), name(new qwx::ButtonEdit(this, {}, "...", style | wxTE_READONLY)) {
    name->button->SetToolTip(translate("Select Graphic"));
    name->button->clicked.connect(this, &GraphicPickerBase::selectGraphic);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(name, 1, wxEXPAND);
    addButtons(*row);
    SetSizerAndFit(row);
}

void GraphicPicker::showSource() {
    if (isMultiple()) return name->setMultiple();
    // Ends the display of multiple values before the name is set, as an earlier setMultiple may
    // still be in effect.
    name->edit->clearMultiple();
    name->setText(source()->name());
}

// ---- GraphicPickerLarge

GraphicPickerLarge::GraphicPickerLarge(wxWindow* parent)
    : GraphicPickerBase(parent), preview(new qwx::Panel(this, wxFULL_REPAINT_ON_RESIZE)) {
    preview->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    preview->setFocusRule(qwx::FocusRule::Refuses);
    preview->Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paintPreview(); });
    // Opens the dialog only after the mouse event is finished, because the picker and its preview
    // may be destroyed while the dialog is open.
    preview->Bind(wxEVT_LEFT_DCLICK, [this](wxMouseEvent&) { CallAfter(&GraphicPickerBase::selectGraphic); });

    auto* const buttons = new wxBoxSizer(wxVERTICAL);
    addPickerButton(*this, *buttons, FindThemedPng("more-horiz"), translate("Select Graphic"),
                    &GraphicPickerBase::selectGraphic);
    addButtons(*buttons);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(preview, 1, wxEXPAND);
    row->Add(buttons, 0, wxEXPAND);
    SetSizerAndFit(row);
}

void GraphicPickerLarge::showSource() {
    // Only requests a repaint. The source is read when the paint event arrives, so several changes
    // in a row may cost one repaint.
    preview->Refresh();
}

void GraphicPickerLarge::paintPreview() {
    wxPaintDC dc(preview);
    dc.SetFont(GetFont());
    dc.SetTextForeground(qwx::systemColour(IsEnabled() ? wxSYS_COLOUR_WINDOWTEXT : wxSYS_COLOUR_GRAYTEXT));
    drawGraphicPreview(dc, preview->GetClientRect(), source()->graphicAt(0).get());
}
