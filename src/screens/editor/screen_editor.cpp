/*
 * Builds the canvas with a row of controls under it and keeps the two in step. The controls write
 * to the canvas at once, and the canvas answers with signals that refresh the page button and the
 * zoom controls. The canvas holds the live grid, page and zoom; the settings are a list of getters
 * and setters, built anew for a load or a save. The key of the saved zoom contains the page size
 * of that moment, so a change of setup must save before it and load after it.
 */
#include "screens/editor/screen_editor.h"

#include <algorithm>

#include <wx/textctrl.h>
#include <wx/wrapsizer.h>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/models/settings_properties.h"
#include "screens/editor/screen_panel.h"
#include "screens/editor/screen_preview_model.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/layout/sizer_chain.h"

namespace {

// Turns a wanted grid size into one the canvas can use: 0, which callers also pass for text that
// is no number, gives 5, and 40000 gives 32767.
uint32_t usableSnapSize(uint32_t wanted) {
    constexpr uint32_t usual = 5, largest = INT16_MAX; // the largest position of a gauge
    return wanted == 0 ? usual : std::min(wanted, largest);
}

} // namespace

// The canvas comes first, because makeViewControls() reads its snap state and makes it the target
// of the zoom controls.
ScreenEditor::ScreenEditor(wxWindow* parent)
    : Panel(parent, wxTAB_TRAVERSAL | wxBORDER_NONE, "ScreenEditor"),
      screenPanel(new ScreenPanel(this)),
      pageList(std::make_unique<ScreenPreviewModel>()) {
    quor::AssignHelpId("ScreenEditor/Screen", screenPanel);
    wxSizer* const pageControls = makePageControls();
    wxSizer* const viewControls = makeViewControls();
    auto* const row = new wxWrapSizer(wxHORIZONTAL, 0);
    row->Add(pageControls, 1, wxALIGN_CENTRE_VERTICAL);
    row->Add(viewControls, 0, wxALIGN_CENTRE_VERTICAL);
    // In a narrow window, the controls take two rows, to leave room for the properties beside them.
    SetMinSize({std::max(pageControls->CalcMin().x, viewControls->CalcMin().x) + 4, wxDefaultCoord});
    SetSizer(
        qwx::SizerChain::vertical(0).add(screenPanel, 1, wxEXPAND).add(row, 0, wxEXPAND | wxALL, 2).build());

    screenPanel->pageChanged.connect(this, &ScreenEditor::updatePageButton);
    screenPanel->pageContentChanged.connect(this, &ScreenEditor::updatePageButton);
    screenPanel->zoomChanged.connect(zoomControls, &qwx::ZoomControls::updateControls);
    // Must follow the making of the controls, as the setters write to the snap button, the size
    // box and the zoom controls.
    settings().loadFromApp();
}

// The child windows live until the base class destroys them, which is after the members of this
// class are gone. So the canvas is cut off from this object here, after the save, which still
// reads from it.
ScreenEditor::~ScreenEditor() {
    if (hasSetup) settings().saveToApp();
    zoomControls->setTarget(nullptr);
    screenPanel->pageChanged.disconnect(this);
    screenPanel->pageContentChanged.disconnect(this);
}

wxSizer* ScreenEditor::makePageControls() {
    auto* const previous = new qwx::Button(this, FindThemedPng("chevron-left"), {}, wxBORDER_NONE);
    pageButton = new qwx::Button(this, quor::translate("Screen %0").arg(1));
    auto* const next = new qwx::Button(this, FindThemedPng("chevron-right"), {}, wxBORDER_NONE);
    quor::AssignHelpId("ScreenEditor/PrevPage", previous);
    quor::AssignHelpId("ScreenEditor/PageButton", pageButton);
    quor::AssignHelpId("ScreenEditor/NextPage", next);
    // A fixed least width keeps the arrows from shifting when the name of the page changes.
    pageButton->SetMinSize({GetTextExtent(L"88888888888888888").x, wxDefaultCoord});

    previous->clicked.connect(this, [this] { stepPage(-1); });
    next->clicked.connect(this, [this] { stepPage(1); });
    pageButton->clicked.connect(this, [this] { pageSelectRequested.emit(); });
    // The sign is turned round, so that a positive count from the wheel goes back: 2 steps lead
    // two pages towards the first.
    pageButton->Bind(wxEVT_MOUSEWHEEL, [this](wxMouseEvent& event) { stepPage(-pageSteps.add(event)); });

    auto group = qwx::SizerChain::horizontal(2);
    for (wxWindow* const each : {previous, pageButton, next}) group.add(each, 0, wxALIGN_CENTRE_VERTICAL);
    return group.build();
}

wxSizer* ScreenEditor::makeViewControls() {
    snapButton = new qwx::BitmapToggleButton(this);
    snapButton->setToggleIcons("snap");
    snapSizeBox = new qwx::ComboBox(this, "5", {"5", "10", "15", "20", "50"}, 0);
    zoomControls = new qwx::ZoomControls(this, "ScreenEditor");
    quor::AssignHelpId("ScreenEditor/SnapEnable", snapButton);
    quor::AssignHelpId("ScreenEditor/SnapSize", snapSizeBox);
    snapSizeBox->SetMinSize({GetTextExtent(L"8888888").x, wxDefaultCoord});
    snapButton->selectByKey(screenPanel->isSnapping());
    zoomControls->setTarget(screenPanel);

    snapButton->keyChanged.connect(this, [this](int key) { setSnapEnabled(key != 0); });
    // Leaves the text as it is, as the user may still be typing.
    const auto takeSize = [this](const quor::String& text) {
        // Works on each change of the text: typing 15 sets the grid to 1 and then to 15. Text that
        // is no number gives the usual 5 for the time being.
        screenPanel->setSnap(screenPanel->isSnapping(), usableSnapSize(quor::stringToUInt(text).value_or(0)));
    };
    snapSizeBox->textSignal.connect(this, takeSize);
    snapSizeBox->Bind(wxEVT_TEXT, [takeSize](wxCommandEvent& event) {
        event.Skip();
        takeSize(event.GetString());
    });
    snapSizeBox->GetTextCtrl()->Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
        event.Skip();
        // The canvas already has the usable size, so the box takes it from there: a typed 0
        // becomes 5 when the box loses the focus.
        setSnapSize(screenPanel->snapSize()); // replaces a text that is no size
    });

    auto group = qwx::SizerChain::horizontal(2);
    group.add(snapButton, 0, wxALIGN_CENTRE_VERTICAL).add(snapSizeBox, 0, wxALIGN_CENTRE_VERTICAL);
    return group.addSpacer(qwx::defaultBorder()).add(zoomControls, 0, wxALIGN_CENTRE_VERTICAL).build();
}

// The order matters: the save still sees the page size of the former setup, and the load needs
// that of the new one. Fitting the page in between is the starting point for a display size
// without a saved zoom; otherwise, the zoom of the former setup would remain.
void ScreenEditor::setSetup(const std::shared_ptr<Setup>& setup) {
    // Without a setup, the canvas must not overwrite the saved zoom of a real display.
    if (hasSetup) settings().saveToApp();
    hasSetup = bool(setup);
    screenPanel->setSetup(setup);
    pageList->setSetup(setup);
    screenPanel->setFit(true);
    settings().loadFromApp();
}

// Counts in rows of the page list and not in ids, as ids can have gaps. With 5 rows, 2 steps from
// row 3 give row 5, which is ignored; there is no wrapping round.
void ScreenEditor::stepPage(int distance) {
    const int row = pageList->rowFromPageId(screenPanel->pageId()) + distance;
    if (row >= 0 && row < pageList->rowCount()) screenPanel->setPage(pageList->pageIdAt(row));
}

void ScreenEditor::updatePageButton() {
    if (!screenPanel->getSetup()) return;
    const ScreenPage* const page = screenPanel->page();
    // A label treats "&" as the mark of a shortcut key, so a page named "A & B" needs "A && B" to
    // be shown correctly.
    const wxString label = wxControl::EscapeMnemonics(page ? page->displayName() : quor::String());
    if (label != pageButton->GetLabel()) pageButton->SetLabel(label);
}

// Serves both the button and the settings, so it sets the canvas and the button. The canvas takes
// both grid values at once, hence the present size is passed along.
void ScreenEditor::setSnapEnabled(bool isEnabled) {
    screenPanel->setSnap(isEnabled, screenPanel->snapSize());
    snapButton->selectByKey(isEnabled);
}

void ScreenEditor::setSnapSize(uint32_t size) {
    snapSizeBox->setValue(quor::formatInteger(usableSnapSize(size)));
    screenPanel->setSnap(screenPanel->isSnapping(), usableSnapSize(size));
}

// The setters depend on the order of the entries: the one for the scale reads hasChosenZoom, which
// the one for autoScale sets.
quor::SettingsProperties ScreenEditor::settings() {
    using quor::Variant;
    quor::SettingsProperties all;
    all.add(
        "ScreenEditor/snap/enable", [this] { return Variant(screenPanel->isSnapping()); },
        [this](const Variant& value) { setSnapEnabled(value.toBool()); });
    all.add(
        "ScreenEditor/snap/size", [this] { return Variant(screenPanel->snapSize()); },
        [this](const Variant& value) { setSnapSize(quor::stringToUInt(value.toString()).value_or(0)); });
    all.add(
        "ScreenEditor/zoom/autoScale",
        [this] {
            // Saving is also the moment when a choice of zoom is noticed. Once the canvas is found
            // not to be fitted, the flag stays set, even if a later display is fitted again.
            hasChosenZoom = hasChosenZoom || !screenPanel->isFit();
            return Variant(!hasChosenZoom);
        },
        [this](const Variant& value) { hasChosenZoom = !value.toBool(); });
    // Read once for the key: a display of 480 by 272 pixels gives
    // "ScreenEditor/zoom/scale/480x272".
    const wxSize display = screenPanel->view().pageSize();
    all.add(
        quor::String("ScreenEditor/zoom/scale/%0x%1").arg(display.x).arg(display.y),
        [this] { return screenPanel->isFit() ? Variant() : Variant(zoomControls->zoomPercent()); },
        [this](const Variant& value) {
            // Text that is no number leaves the zoom alone, so the page stays fitted after
            // setSetup().
            const std::optional<int> percent = quor::stringToInt(value.toString());
            if (percent && hasChosenZoom) zoomControls->setZoomPercent(*percent);
        });
    return all;
}
