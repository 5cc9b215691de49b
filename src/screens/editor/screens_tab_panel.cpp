/*
 * Joins the canvas, the tree of gauges, the property form and the palette in one window and
 * connects them by signals. The canvas is the centre: its page gives the tree a model, its
 * properties fill the form, and the type chosen in the palette becomes the type that its next
 * click adds. While the layout is locked, the palette is hidden and no type is pending. `showNode`
 * goes the other way, from an item of the setup to its page and gauge on the canvas.
 */
#include "screens/editor/screens_tab_panel.h"

#include "framework/models/settings_properties.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_tree_panel.h"
#include "gauges/layout_lock.h"
#include "gauges/types/gauge_list_panel.h"
#include "screens/editor/layout_locked_warning.h"
#include "screens/editor/screen_editor.h"
#include "screens/editor/screen_list_popup.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/actions/action.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/inputs/cancel_press.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

// `strip` is the parent of the warning and the palette, so it must be declared before them in the
// class too: members are initialised in the order of their declaration.
ScreensTabPanel::ScreensTabPanel(wxWindow* parent)
    : AppPanel(parent, "ScreensTabPanel"),
      strip(new Panel(this)),
      lockWarning(new LayoutLockedWarning(strip)),
      palette(new GaugeListPanel(strip)),
      tree(new GaugeTreePanel(this)),
      screenEditor(new ScreenEditor(this)),
      form(new qwx::PropertyForm(this)),
      leftSplitter(new qwx::SplitterLayout(this)),
      mainSplitter(new qwx::SplitterLayout(this)) {
    constexpr int paneWidth = 250;
    const int formWidth = qwx::lengthForTexts(330); // with room for the name of a font beside its buttons
    strip->setBackgroundSmartColour(qwx::SmartColour("Preferences/ScreenEditor"));
    form->clipboardId = "QvnScreenProperties";
    form->setObject(&canvas().properties().tree());
    mainSplitter->setPanes(screenEditor, form, qwx::SplitDirection::SideBySide);
    mainSplitter->setPaneSizes(-1, formWidth);
    // One splitter lies inside the other, which gives three panes: the tree, the canvas and the
    // form.
    leftSplitter->setPanes(tree, mainSplitter, qwx::SplitDirection::SideBySide);
    leftSplitter->setPaneSizes(paneWidth, -1);
    SetSizer(qwx::SizerChain::vertical(0).add(strip, 0, wxEXPAND).add(leftSplitter, 1, wxEXPAND).build());
    connectParts();
    // Follows the default sizes, so that a stored splitter state can replace them.
    layoutSettings().loadFromApp();
    applyLayoutLock();
}

ScreensTabPanel::~ScreensTabPanel() {
    // The state is saved while the splitters still exist. Then the form and the tree let go of
    // their models, which belong to the canvas and its page, before the child windows are
    // destroyed.
    layoutSettings().saveToApp();
    form->setObject(nullptr);
    tree->setModel(nullptr);
}

ScreenPanel& ScreensTabPanel::canvas() const {
    return screenEditor->canvas();
}

void ScreensTabPanel::connectParts() {
    // If a new selection removes the focused field, the canvas gets the focus. But after an undo, the form
    // keeps the focus: otherwise, keys would change the gauge that the undo has selected.
    const auto endInput = [this] {
        qwx::cancelPress(*form);
        if (canvas().isReplaying()) return;
        // Waits until the fields of the former selection have been removed. Only then does the
        // form itself have the focus, if one of those fields had it. A field that is still there
        // keeps the focus.
        qwx::App::postToMainThread(this, [this] {
            if (form->wxWindow::HasFocus()) canvas().SetFocus();
        });
    };
    canvas().pageChanged.connect(this, [this, endInput] {
        endInput();
        tree->setModel(canvas().page() ? &canvas().page()->gaugeModel() : nullptr);
    });
    canvas().selectionChanged.connect(this, endInput);
    form->pasted.connect(this, &ScreensTabPanel::pasteProperties);
    canvas().placementDone.connect(palette, &GaugeListPanel::clearSelection);
    canvas().activated.connect(form, &qwx::PropertyForm::focusFirstControl);
    screenEditor->pageSelectRequested.connect(this, &ScreensTabPanel::screenSelect);
    palette->selectionChanged.connect(this, &ScreensTabPanel::selectPaletteType);
    palette->createRequested.connect(this, [this](uint16_t type) {
        // Keys pressed next then go to the canvas, where the new gauge is selected.
        canvas().SetFocus();
        runGuarded(this, [&] { canvas().addGaugeBelowSelection(type); });
    });
    if (const qwx::Action* const lock = layoutLockAction())
        lock->triggered.connect(this, &ScreensTabPanel::applyLayoutLock);
    strip->Bind(wxEVT_SIZE, [this](wxSizeEvent&) { layoutPaletteStrip(); });
}

/// Pastes the properties one by one, as a pasted property may add others to the form.
void ScreensTabPanel::pasteProperties(const quor::String& text) {
    quor::PropertyModel& shown = canvas().properties().tree();
    const bool areSeveral = qwx::pastableProperties(text, form->clipboardId, shown).size() > 1;
    // The step lasts until the end of the function and so spans all the pasted properties. It gets
    // a name only if there are at least two. They are counted beforehand, as pasting can change
    // the form.
    const SetupDragStep step(*getSetup(), areSeveral ? quor::translate("Paste Properties") : quor::String());
    qwx::pasteProperties(text, form->clipboardId, shown, [this] { canvas().refreshProperties(); });
}

quor::SettingsProperties ScreensTabPanel::layoutSettings() const {
    quor::SettingsProperties settings;
    settings.append(mainSplitter->stateSetting("ScreensTabPanel/splitter/main"));
    settings.append(leftSplitter->stateSetting("ScreensTabPanel/splitter/left"));
    return settings;
}

void ScreensTabPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Compares with the former setup, which `getSetup` returns until the base class is called
    // further down.
    if (newSetup != getSetup()) form->forgetEditors();
    if (chooser) chooser->setSetup(newSetup);
    screenEditor->setSetup(newSetup);
    tree->setSetup(newSetup);
    palette->setSetup(newSetup);
    AppPanel::setSetup(newSetup);
    // The strip is measured again and the pending type is passed on once more, as the palette can
    // differ with the new setup.
    applyLayoutLock();
}

// Uses a minimum size, as GTK logs warnings about controls without room.
bool ScreensTabPanel::Layout() {
    wxSize room = GetClientSize();
    // A client area of 500 x 300 is laid out as 640 x 300, and what doesn't fit is cut off at the
    // right.
    room.IncTo({640, 240});
    if (wxSizer* const sizer = GetSizer()) sizer->SetDimension({}, room);
    return true;
}

void ScreensTabPanel::applyLayoutLock() {
    const bool isLocked = isLayoutLocked();
    lockWarning->setLocked(isLocked);
    if (isLocked) palette->clearSelection();
    // Has to precede the two calls below, as both ask whether the palette is shown: a hidden one
    // adds no height and gives the type 0.
    palette->Show(!isLocked);
    layoutPaletteStrip();
    selectPaletteType();
}

// The warning keeps its minimum size at the left, and the palette gets the remaining width. If the
// strip is 1000 wide and the warning 200 x 30, the palette is fitted to 800. If it needs a height
// of 64 for that, the strip becomes 64 high, and with a hidden palette 30.
void ScreensTabPanel::layoutPaletteStrip() {
    const wxSize warning = lockWarning->GetSizer()->GetMinSize();
    const int room = std::max(strip->GetClientSize().x - warning.x, 1);
    const int height = std::max(warning.y, palette->IsShown() ? palette->fitToWidth(room) : 0);
    lockWarning->SetSize(wxRect(warning));
    palette->SetSize(warning.x, 0, room, height);
    // Ends the cycle: a new layout resizes the strip, which calls this function again. Without the
    // check, each pass would post another one.
    if (height == strip->GetMinHeight()) return;
    strip->SetMinSize({32, height});
    // Lays out the page later, as the strip may be in the middle of its own layout.
    qwx::App::postToMainThread(this, [this] { Layout(); });
}

void ScreensTabPanel::selectPaletteType() {
    canvas().setPendingGaugeType(palette->IsShown() ? palette->selectedTypeCode() : 0);
}

// Takes a page or a gauge on a page, and only from the setup shown here. Everything is looked up
// before the canvas is touched, so a result of false leaves the page and the selection as they
// were.
bool ScreensTabPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    auto* const item = dynamic_cast<SetupItem*>(node.get());
    if (!item || !item->isValid() || &item->getSetup() != getSetup().get()) return false;
    const bool isGauge = item->getTid() == TID_GAUGE;
    const quor::RCPtr<SetupItem> pageItem = isGauge ? item->getParent() : quor::RCPtr<SetupItem>(item);
    if (pageItem->getTid() != TID_SCREEN_PAGES || !Screen::isValidPageItem(*pageItem)) return false;
    const std::shared_ptr<Screen> screen = getSetup()->findPart<Screen>();
    if (!screen) return false;
    const ScreenPage* const page = screen->page(pageItem->getValueOr<uint16_t>(VID_IDNUM, 0));
    const std::shared_ptr<Gauge> gauge =
        page && isGauge ? page->gaugeModel().findGaugeByItem(*item) : nullptr;
    // A gauge that the page's model doesn't know counts as a failure, although its page could be
    // shown.
    if (!page || (isGauge && !gauge)) return false;

    // The page comes first, as the canvas's selection is that of the shown page. For a page item,
    // the empty list then deselects its gauges, and the form shows the properties of the page.
    showPage(page->number());
    canvas().selection().selectOnly(gauge ? GaugeList{gauge} : GaugeList());
    return true;
}

void ScreensTabPanel::screenSelect() {
    if (!getSetup()) return;
    // The popup is made on first use. From then on, `setSetup` passes each new setup to it.
    if (!chooser) {
        chooser = new ScreenListPopup(this, getSetup());
        chooser->pageChosen.connect(this, &ScreensTabPanel::showPage);
    }
    chooser->showWithPage(canvas().pageId());
}

void ScreensTabPanel::selectNone() {
    // If the focus is in the form, the first call only returns it to the canvas and keeps the
    // selection. A second call then deselects the gauges.
    if (form->IsDescendant(FindFocus()))
        canvas().SetFocus();
    else
        canvas().selectNone();
}
