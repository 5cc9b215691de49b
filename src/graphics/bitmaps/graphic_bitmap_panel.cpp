/*
 * Shows the graphics of the open setup as a list of thumbnails, with the details, a preview and
 * the commands for the selected ones beside it. The list's selection drives everything: a change
 * of it, or a signal from the setup's watcher, leads to updateDetails, which refills the texts and
 * decides which buttons are enabled. Commands read the selection again through selectedGraphics
 * and edit the graphics inside runAsStep or through a single call on a Graphic. Dialogs and
 * picture loading let other events run, so commands that change the setup afterwards first check
 * again that the panel, the model and the graphic still exist.
 */
#include "graphics/bitmaps/graphic_bitmap_panel.h"

#include <algorithm>

#include <wx/dirdlg.h>
#include <wx/utils.h>

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_details.h"
#include "graphics/bitmaps/graphic_export.h"
#include "graphics/bitmaps/graphic_model_renderer.h"
#include "graphics/bitmaps/graphic_picker_dialog.h"
#include "graphics/bitmaps/image_file_dialogs.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/inputs/zoomed_bitmap_view.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::GuardedPtr;
using quor::RCPtr;
using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

/// One column of thumbnails that grow with its width.
class GraphicGrid final : public qwx::ModelGridAuto {
  public:
    explicit GraphicGrid(wxWindow* parent) : ModelGridAuto(parent, wxVSCROLL | wxHSCROLL | wxBORDER_THEME) {
        setResizeMargin(1);
        setMinimumColumnWidth(48);
        setSelectionPolicy(qwx::SelectionPolicy::Extended);
        setDeleteKeyEnabled(false);
    }

  private:
    void onSize(wxSizeEvent& event) override {
        ModelGridAuto::onSize(event);
        // Called after the base class has handled the resize. Rows keep a ratio of 4 to 3: a
        // client width of 200 gives a height of 150 and a scroll step of 18. The minimum of 8
        // keeps the scroll step at 1 or more, even while the window has no width yet.
        const int height = std::max(8, GetClientSize().x * 3 / 4);
        setRowHeight(height);
        SetScrollRate(1, height / 8);
    }
};

// Returns the window with its own type, so that a control can be created, given its help key and
// assigned in one expression.
template <class Window>
Window* withImagesHelp(const std::string& key, Window* window) {
    quor::AssignHelpId("GraphicBitmapPanel/" + key, window);
    return window;
}

} // namespace

// The signals are connected after both panes exist, because updateDetails writes to controls of
// the right pane. The final call puts these controls into their state for an empty selection, as
// there is no setup yet.
GraphicBitmapPanel::GraphicBitmapPanel(wxWindow* parent) : AppPanel(parent, "GraphicBitmapPanel") {
    auto* const splitter = new qwx::Splitter(this);
    graphicList = withImagesHelp("graphicList", new GraphicGrid(splitter));
    graphicList->behaviour.keepsSelectionByModel = true;
    new qwx::EmptyNotice(*graphicList, translate("No images yet. Choose \"Import Graphic...\"."));
    splitter->split(graphicList, createRightPanel(splitter), qwx::SplitDirection::SideBySide);
    splitter->panes().setPaneSizes(150, -1);
    SetSizer(SizerChain::vertical().add(splitter, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    settings.append(splitter->stateSetting("GraphicBitmapPanel/splitter"));
    // Loaded after the default pane sizes are set, so that a stored splitter state replaces them
    // and not the other way round.
    settings.loadFromApp();

    graphicList->selectionChanged.connect(this, &GraphicBitmapPanel::updateDetails);
    watcher.changed.connect(this, &GraphicBitmapPanel::updateDetails);
    dither16bpp->clicked.connect(this,
                                 [this](bool isOn) { runGuarded(this, [&] { setDitheringMode(isOn); }); });
    updateDetails();
}

GraphicBitmapPanel::~GraphicBitmapPanel() {
    settings.saveToApp();
    // Disconnected before the model is taken away, so that a selection change caused by that can't
    // run updateDetails during destruction.
    graphicList->selectionChanged.disconnect(this);
    graphicList->setModel(nullptr);
}

// Assigns the buttons, the check box and the preview that updateDetails uses later, so it must run
// before the first update. Only the preview gets a stretch factor and takes the height that is
// left over.
wxWindow* GraphicBitmapPanel::createRightPanel(wxWindow* parent) {
    using Self = GraphicBitmapPanel;
    auto* const panel = withImagesHelp("rightPanel", new qwx::Panel(parent));
    auto all = SizerChain::vertical();
    all.add(createDetails(panel), 0, wxEXPAND);

    deleteButton = createButton(panel, "deleteButton", translate("&Delete"), &Self::deleteGraphics);
    replaceButton = createButton(panel, "replaceButton", translate("&Replace..."), &Self::replaceGraphic);
    mergeButton = createButton(panel, "mergeButton ", translate("&Merge..."), &Self::mergeGraphics);
    all.add(SizerChain::horizontal().add(deleteButton).add(replaceButton).add(mergeButton));
    auto* const importButton =
        createButton(panel, "importButton", translate("&Import Graphic..."), &Self::loadGraphic);
    exportButton =
        createButton(panel, "exportButton", translate("&Export Graphic(s)..."), &Self::exportGraphics);
    deleteUnusedButton = createButton(panel, "deleteUnusedButton", translate("Delete All &Unused"),
                                      &Self::deleteUnusedGraphics);
    all.add(SizerChain::horizontal().add(importButton).add(exportButton).add(deleteUnusedButton));

    // Three states are needed because the selected graphics may differ in their dithering.
    dither16bpp = withImagesHelp(
        "dither16bpp", new qwx::CheckBox(panel, translate("Dither on 16bpp displays"), wxCHK_3STATE));
    previewWindow = withImagesHelp("previewWindow", new qwx::ZoomedBitmapView(panel));
    previewWindow->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_APPWORKSPACE));
    auto* const zoom = withImagesHelp("previewZoomControls", new qwx::ZoomControls(panel));
    previewWindow->setControls(*zoom);
    panel->SetSizer(all.add(dither16bpp).add(previewWindow, 1, wxEXPAND).add(zoom).build());
    return panel;
}

SizerChain GraphicBitmapPanel::createDetails(wxWindow* parent) {
    auto table = SizerChain::flex(0, 2);
    // Adds a label and its value to the two-column table, and returns the value's control so that
    // updateDetails can fill it.
    const auto addRow = [&](const char* labelKey, const String& text, const char* valueKey) {
        table.add(withImagesHelp(labelKey, new qwx::Label(parent, text)), 0,
                  wxALIGN_RIGHT | wxALIGN_CENTRE_VERTICAL);
        auto* const value = withImagesHelp(valueKey, new qwx::LabelSelectable(parent));
        table.add(value, 1, wxEXPAND);
        return value;
    };
    filename = addRow("filenameLabel ", translate("Filename:"), "filename");
    resolution = addRow("resolutionLabel ", translate("Resolution:"), "resolution");
    size = addRow("sizeLabel ", translate("Size:"), "size");
    uncompressedSize = addRow("uncompressedSizeLabel ", translate("Uncompressed:"), "uncompressedSize");
    whereUsed = addRow("whereUsedLabel", translate("Where Used:"), "whereUsed");
    table.growColumn(1);
    return table;
}

// Connects the button to a member function, which can rely on a non-null model when it starts. A
// command that opens a dialog must test the model again afterwards.
qwx::Button* GraphicBitmapPanel::createButton(wxWindow* parent, const char* key, const String& label,
                                              void (GraphicBitmapPanel::*command)()) {
    auto* const button = withImagesHelp(key, new qwx::Button(parent, label));
    button->clicked.connect(this, [this, command] {
        // The setup may be closed while the command's dialog is open.
        const std::shared_ptr<Setup> kept = getSetup();
        if (model) runGuarded(wxGetTopLevelParent(this), [&] { (this->*command)(); });
    });
    return button;
}

// ---- Showing

void GraphicBitmapPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The selection consists of row numbers, so it is cleared while the old model is still set.
    // Otherwise selectedGraphics could look up old rows in the new model.
    graphicList->clearSelection();
    model = newSetup ? newSetup->findPart<GraphicModel>().get() : nullptr;
    graphicList->setModel(model.get());
    if (model) graphicList->setCellRenderer(new GraphicModelRenderer(*model));
    watcher.watch(newSetup.get());
    AppPanel::setSetup(newSetup);
    updateDetails();
}

// Selects the node if it is an item in the list, and leaves the selection alone if not. The result
// is false in both cases.
bool GraphicBitmapPanel::showNode(const RCPtr<SetupNode>& node) {
    const RCPtr<SetupItem> item = dynamic_cast<SetupItem*>(node.get());
    if (model && model->rowOfItem(item) >= 0) select(item);
    return false;
}

// Rows without a graphic are left out. The result holds guarded pointers that don't keep the
// graphics alive, so test each one again after anything that may have removed graphics.
GraphicBitmapPanel::Graphics GraphicBitmapPanel::selectedGraphics() const {
    Graphics graphics;
    for (const int row : graphicList->modelSelection().rows())
        if (model && model->graphicAt(row)) graphics.push_back(model->graphicAt(row));
    return graphics;
}

// Needs a model. An item that isn't in the list clears the selection.
void GraphicBitmapPanel::select(const RCPtr<SetupItem>& graphic) {
    const int row = model->rowOfItem(graphic);
    if (row < 0) return graphicList->clearSelection();
    graphicList->setModelSelection(quor::ModelSelection(model->index(row, 0)));
    graphicList->ensureVisible(row, -1);
}

void GraphicBitmapPanel::updateDetails() {
    const Graphics graphics = selectedGraphics();
    // A graphic is decoded at its first use, so details of many may take a while. The busy cursor
    // ends with this function.
    std::optional<wxBusyCursor> busy;
    if (graphics.size() > 1) busy.emplace();
    const GraphicDetails details = GraphicDetails::of(graphics);
    filename->setText(details.fileName);
    resolution->setText(details.resolution);
    size->setText(details.size);
    uncompressedSize->setText(details.uncompressedSize);
    whereUsed->setText(details.whereUsed);
    // Without a value there is no single state to show, and the box gets its third state.
    if (details.isDithered)
        dither16bpp->Set3StateValue(*details.isDithered ? wxCHK_CHECKED : wxCHK_UNCHECKED);
    else
        dither16bpp->setMultiple();

    dither16bpp->Enable(!graphics.empty());
    deleteButton->Enable(!graphics.empty());
    replaceButton->Enable(graphics.size() == 1);
    mergeButton->Enable(graphics.size() > 1);
    exportButton->Enable(!graphics.empty());
    deleteUnusedButton->Enable(model && model->rowCount() > 0);
    // The preview is emptied by an invalid image unless exactly one graphic is selected.
    previewWindow->setImage(graphics.size() == 1 ? graphics.front()->image() : wxImage());
    previewWindow->Refresh();
}

// ---- Commands

void GraphicBitmapPanel::setDitheringMode(bool isOn) {
    // The check box calls this without the test that createButton makes, so the model is tested
    // here.
    if (!model) return;
    runAsStep(model->getSetup(), translate("Set graphic dithering mode"), [&] {
        for (const GuardedPtr<Graphic>& graphic : selectedGraphics()) graphic->setDithered(isOn);
    });
}

bool GraphicBitmapPanel::deleteSelection() {
    if (!canDelete()) return false;
    deleteGraphics();
    return true;
}

void GraphicBitmapPanel::deleteGraphics() {
    const Graphics graphics = selectedGraphics();
    // The place must be read before the selection is cleared. It is the first selected row, from
    // which the selection after the removal is chosen.
    const qwx::GridCell place{graphicList->selection().first().row(), 0};
    graphicList->clearSelection();
    runAsStep(model->getSetup(), translate("Delete graphics"), [&] {
        for (const GuardedPtr<Graphic>& graphic : graphics)
            if (graphic) graphic->removeFromSetup();
    });
    qwx::selectAfterRemoval(*graphicList, place);
}

void GraphicBitmapPanel::deleteUnusedGraphics() {
    // An item is unused if nothing refers to it. The list is complete before the first removal, so
    // an item that loses its last referrer during this step stays.
    auto unused = model->getGroup()->items();
    std::erase_if(unused, [](const RCPtr<SetupItem>& item) { return !item->getReferrers().empty(); });
    // Returns before runAsStep, so that no step is run without a change.
    if (unused.empty()) return;
    graphicList->clearSelection();
    runAsStep(model->getSetup(), translate("Delete unused graphics"), [&] {
        for (const RCPtr<SetupItem>& item : unused) item->remove();
    });
}

void GraphicBitmapPanel::replaceGraphic() {
    const Graphics graphics = selectedGraphics();
    if (graphics.size() != 1) return;
    const quor::Guard self(this);
    const std::optional<String> path = askOpenImageFile(graphics.front()->filePath().path());
    // The order matters: the guard is asked before `model` is read, as that is a member of a panel
    // that may be gone.
    if (path && self.isAlive() && model && graphics.front()) replaceByFile(*graphics.front(), *path);
}

void GraphicBitmapPanel::replaceByFile(Graphic& replaced, const String& path) {
    const quor::Guard self(this);
    const GuardedPtr<Graphic> graphic(&replaced);
    const String name = model->nameOfFile(path);
    // The picture is loaded before anything is edited, so a missing picture leaves the graphic as
    // it was.
    const auto picture = loadPicture(wxGetTopLevelParent(this), model->sourceOf(name));
    if (!picture || !self.isAlive() || !model || !graphic) return;
    graphic->replaceFile(name, *picture);
    select(findGraphicItem(model->getSetup(), name)); // the graphic may have been merged into another one
}

void GraphicBitmapPanel::mergeGraphics() {
    const Graphics graphics = selectedGraphics();
    if (graphics.size() < 2) return;
    const quor::Guard self(this);
    // The dialog offers only the selected graphics, so the target is one of them.
    GraphicListModel choices(*model);
    for (const GuardedPtr<Graphic>& graphic : graphics) choices.append(model->sourceForItem(graphic->item()));
    GraphicPickerDialog dialog(wxGetTopLevelParent(this), choices, translate("Select Merge Graphic"));
    if (dialog.ShowModal() != wxID_OK || !dialog.chosen() || !self.isAlive() || !model) return;
    // Holds a reference to the target's item while the other graphics are merged into it.
    const RCPtr<SetupItem> target = dialog.chosen()->item();
    runAsStep(target->getSetup(), translate("Merge graphics"), [&] {
        for (const GuardedPtr<Graphic>& graphic : graphics)
            if (graphic) graphic->mergeInto(*target);
    });
    select(target);
}

void GraphicBitmapPanel::loadGraphic() {
    const quor::Guard self(this);
    const quor::StringList paths = askOpenImageFiles();
    if (!paths.empty() && self.isAlive()) importFiles(paths);
}

// Each file has its own runGuarded call and its own undo step: importing three files gives up to
// three steps. Panel and model are tested before each file, as loading the previous one may have
// outlasted them.
void GraphicBitmapPanel::importFiles(const quor::StringList& paths) {
    const quor::Guard self(this);
    for (const String& path : paths)
        if (self.isAlive() && model) runGuarded(wxGetTopLevelParent(this), [&] { importFile(path); });
}

void GraphicBitmapPanel::importFile(const String& path) {
    const quor::Guard self(this);
    const String name = model->nameOfFile(path);
    const auto picture = loadPicture(wxGetTopLevelParent(this), model->sourceOf(name));
    if (!picture || !self.isAlive() || !model) return;
    // The step contains only the adding, not the loading. Its result is the new graphic's item,
    // which is then selected.
    select(runAsStep(model->getSetup(), translate("Load graphic"),
                     [&] { return model->addPicture(name, *picture)->item(); }));
}

// The export data is gathered before a dialog opens, and the selection isn't read again after it.
// One graphic is saved under a file name that the user can choose, several go into a folder, and
// an empty selection does nothing.
void GraphicBitmapPanel::exportGraphics() {
    std::vector<ExportedGraphic> graphics;
    for (const GuardedPtr<Graphic>& graphic : selectedGraphics()) graphics.emplace_back(*graphic);
    wxWindow* const top = wxGetTopLevelParent(this);
    if (graphics.size() == 1) {
        const std::optional<String> path = askSaveImageFile(graphics.front().name);
        if (path) showExportResult(exportGraphicToFile(graphics.front(), *path, top), false);
    } else if (!graphics.empty()) {
        wxDirDialog chooser(top, translate("Export multiple graphics to folder"), imageStartFolder());
        if (chooser.ShowModal() == wxID_OK)
            showExportResult(exportGraphicsToFolder(graphics, chooser.GetPath(), top), true);
    }
}
