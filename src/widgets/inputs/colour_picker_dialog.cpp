/*
 * Builds a dialog that keeps its result in `chosen` until the caller reads it. Each tab shows one
 * list of colours through its own sorting proxy. Selecting a row or changing the tab copies the
 * selected colour to `chosen`, and a click on a swatch goes through `setColour`, which also
 * selects the colour in its list. The class's own `accept` turns an unset colour into a cancel, so
 * the buttons for reset and unset call the base class instead.
 */
#include "widgets/inputs/colour_picker_dialog.h"

#include <wx/colordlg.h>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/tabs/tab_control.h"
#include "widgets/windows/app.h"

namespace qwx {

using quor::ModelIndex;
using quor::translate;

namespace {

const wxSize smallestTabs(300, 350);
constexpr int swatchHeight = 14;
constexpr int smallestSwatches = 130;

} // namespace

ColourPickerDialog::ColourPickerDialog(wxWindow* parent, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      tabs(new TabControl(this, TabControl::Plain)) {
    tabs->SetMinSize(smallestTabs);
    // The pages are made before the tabs' signal is connected, as its handler looks up a page by
    // the index of the current tab.
    addPages();
    tabs->currentChanged.page.connect(this, [this] {
        takeSelected();
        if (dynamic_cast<TabBar*>(FindFocus())) return; // the user is changing tabs by the arrow keys
        // Runs after this handler has returned and looks up the page only then, in case the tab
        // has changed again.
        App::postToMainThread(this, [this] { pages[tabs->currentIndex()]->grid->SetFocus(); });
    });
    layOut(createSwatches());
    pages.front()->grid->SetFocus();
}

ColourPickerDialog::~ColourPickerDialog() {
    // The pages and their proxies are destroyed before the base class destroys the grids, so the
    // grids must let go of them here.
    for (const auto& page : pages) page->grid->setModel(nullptr);
}

void ColourPickerDialog::addPages() {
    addPage(translate("Recent"), {}, RecentColourModel::instance());
    for (const ColourGroup* const group : colourGroups()) {
        auto colours = std::make_unique<GroupColourModel>(std::vector{group});
        // Taken before the pointer is moved. The move changes the owner, but leaves the model
        // itself in place.
        GroupColourModel& model = *colours;
        addPage(group->name(), std::move(colours), model);
    }
}

void ColourPickerDialog::addPage(const quor::String& title, std::unique_ptr<GroupColourModel> group,
                                 ColourModel& colours) {
    // Each page has its own allocation, so the reference that the handler below captures stays
    // valid when the vector grows.
    Page& page = *pages.emplace_back(new Page(std::move(group), colours));
    page.sorted.setSourceModel(&colours);
    page.sorted.setSorted(true);
    page.grid = new ModelGridAuto(tabs, wxVSCROLL);
    page.grid->setCellRenderer(createColourRenderer(colours));
    page.grid->setModel(&page.sorted);
    page.grid->setSelectionMode(SelectionMode::Rows);
    page.grid->setDeleteKeyEnabled(false);
    page.grid->gridSelectionChanged.connect(this, [this, &page] {
        // `setColour` selects a row before it changes the tab, and a selection in a hidden list
        // must not be taken.
        if (tabs->currentPage() == page.grid) takeSelected();
    });
    page.grid->activated.connect(this, &ColourPickerDialog::accept);
    page.grid->viewport().Bind(wxEVT_KEY_DOWN, &ColourPickerDialog::onListKey, this);
    tabs->addPage(page.grid, {.label = title, .closable = false});
}

ModelGridAuto* ColourPickerDialog::createSwatches() {
    auto* const swatches = new ModelGridAuto(this, wxBORDER_THEME);
    swatches->setModel(&swatchModel);
    swatches->setSelectionPolicy(SelectionPolicy::None); // the colour of a selected cell would be covered
    swatches->setResizeMargin(1);
    swatches->setDeleteKeyEnabled(false);
    swatches->setRowHeight(swatchHeight);
    swatches->setToolTipsEnabled(true);
    swatches->SetMinSize({wxDefaultCoord, smallestSwatches});
    // Nothing can be selected in this table, so the click itself has to pass on the colour.
    swatches->clicked.connect(this, &ColourPickerDialog::takeSwatch);
    swatches->activated.connect(this, &ColourPickerDialog::accept);
    return swatches;
}

void ColourPickerDialog::layOut(ModelGridAuto* swatches) {
    const auto addChoice = [this](SizerChain& row, const char* label, std::function<void()> choose) {
        auto* const button = new Button(this, translate(label));
        button->clicked.connect(this, std::move(choose));
        row.add(button);
        return button;
    };
    auto choices = SizerChain::horizontal();
    addChoice(choices, "&Custom...", [this] { chooseCustom(); });
    reset = addChoice(choices, "Reset to &Default", [this] {
        // The base class is called to pass by the check in the class's own `accept`, so that a
        // default that is unset can be accepted too.
        chosen.resetToDefault();
        Dialog::accept();
    });
    addChoice(choices, "Unset", [this] {
        chosen.setSource(&InvalidColourSource::instance());
        Dialog::accept();
    });
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(createOkButton(this)).add(createCancelButton(this));
    auto rows = SizerChain::vertical();
    rows.add(tabs, 1, wxEXPAND).add(swatches, 0, wxEXPAND).add(choices);
    rows.add(new LabelDivider(this), 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(rows, wxDefaultSize);
}

void ColourPickerDialog::setColour(const SmartColour& colour) {
    chosen.assign(colour);
    chosen.copyDefault(colour);
    for (std::size_t index = 0; index < pages.size(); ++index) {
        Page& page = *pages[index];
        // The recent colours are skipped. A colour that is in no group selects nothing and leaves
        // the tab as it is, but it has already been stored in `chosen`.
        const ModelIndex row = page.group ? page.colours.indexOfColour(colour) : ModelIndex();
        if (!row.isValid()) continue;
        // The proxy sorts, so the row in the list and the row in the grid can differ.
        const ModelIndex shown = page.sorted.mapFromDelegate(row);
        page.grid->setSelection(quor::ModelSelection(shown));
        page.grid->ensureIndexVisible(shown);
        return tabs->setCurrentIndex(static_cast<int>(index));
    }
}

void ColourPickerDialog::setMultiple() {
    // `chosen` is not touched. It starts as unset, so accepting without a choice cancels the
    // dialog, and the objects keep their different colours.
    reset->Disable();
}

void ColourPickerDialog::accept() {
    if (chosen.isUnset())
        cancel();
    else
        Dialog::accept();
}

void ColourPickerDialog::takeSelected() {
    const Page& page = *pages[tabs->currentIndex()];
    const ModelIndex shown = page.grid->selection().first();
    const SmartColour colour = page.colours.colourAt(page.sorted.mapToDelegate({shown.row(), 0}));
    // Without a selection the index is invalid and gives an unset colour, and the former choice
    // stays.
    if (!colour.isUnset()) chosen.assign(colour);
}

void ColourPickerDialog::takeSwatch(const ModelIndex& index) {
    SmartColour colour = swatchModel.colourAt(index);
    // `setColour` takes over the default of its argument. A swatch's colour is made from its
    // source alone, so without this line a click would lose the default.
    colour.copyDefault(chosen);
    if (!colour.isUnset()) setColour(colour);
}

void ColourPickerDialog::onListKey(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isLeft = key == WXK_LEFT || key == WXK_NUMPAD_LEFT;
    const bool isRight = key == WXK_RIGHT || key == WXK_NUMPAD_RIGHT;
    if (event.HasModifiers() || !(isLeft || isRight)) return event.Skip();
    const int index = tabs->currentIndex() + (isLeft ? -1 : 1);
    // At either end the key has no effect: Left on tab 0 gives -1, which fails the test.
    if (index >= 0 && index < tabs->tabCount()) tabs->setCurrentIndex(index);
}

void ColourPickerDialog::chooseCustom() {
    wxColourData initial;
    initial.SetChooseFull(true);
    initial.SetColour(chosen);
    wxColourDialog dialog(this, &initial);
    dialog.Centre();
    if (dialog.ShowModal() != wxID_OK) return;
    chosen.setFixedValue(toColourRgba(dialog.GetColourData().GetColour()));
    // Accepting the custom colour closes this dialog too, while cancelling the desktop's dialog
    // returns to it.
    accept();
}

} // namespace qwx
