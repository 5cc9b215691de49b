/*
 * Shows the model's displays as cards and keeps the grid's selection in step with both the model
 * and the user. Changes in the model arrive in showSelection(), which finds the row for `selected`
 * and selects it; clicks arrive in onGridSelection(), which stores the user's choice in
 * `selected`. `isFollowingModel` keeps the first path from triggering the second. Both end by
 * updating the footer in showScanState() and emitting selectionChanged. The choice made here stays
 * in this list: it isn't written to the model.
 */
#include "devices/device_list_ui.h"

#include <algorithm>

#include <wx/dc.h>

#include "framework/base/translate.h"
#include "framework/services/timer_service.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/throbber.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/cell_renderer.h"
#include "widgets/grid/command_list.h"
#include "widgets/layout/sizer_chain.h"

namespace {

constexpr int besideCardText = 10, aboveCardText = 9;

wxFont nameFont(const wxFont& font) {
    return font.Bold().Scaled(1.15f);
}

/// Returns the height of a card, which has room for two lines of any text size.
int deviceCardHeight(const wxWindow& list) {
    // The larger of two heights wins: the usual one, or the name's line plus an ordinary line plus
    // 2 * 9 for the margins. A large font thus makes the card grow instead of letting its lines
    // overlap.
    const int usualHeight = qwx::lengthForTexts(60); // grows with the text size, like the icon
    int nameHeight = 0;
    const wxFont font = nameFont(list.GetFont());
    list.GetTextExtent(wxS("M"), nullptr, &nameHeight, nullptr, nullptr, &font);
    return std::max(usualHeight, nameHeight + list.GetCharHeight() + 2 * aboveCardText);
}

/// Draws a display as a card: its icon on a strip, and beside it the name and the link above the description.
class DeviceCardRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    explicit DeviceCardRenderer(Display::DeviceModel& model) : model(&model) {}

    void draw(qwx::GridCellRenderInfo& info) override {
        // The grid may still paint when the model is gone or has fewer rows than before.
        if (!model || info.row >= model->rowCount()) return drawDefault(info);
        const Display::DriverFactory& device = *model->rows()[info.row];
        wxDC& dc = *info.dc;
        const wxDCClipper clipper(dc, info.bounds);
        // A square as wide as the card is high. setUpGrid() counts on this when it calculates the
        // minimum width.
        const wxRect strip(info.bounds.GetPosition(), wxSize(info.bounds.height, info.bounds.height));
        // The row that reports missing displays isn't available, so it is never drawn as selected.
        const bool isSelected = device.isAvailable() && info.grid->isSelected(info.row, info.column);
        const wxColour plain = info.grid->look.backgroundColour();
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(isSelected ? qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT) : plain);
        dc.DrawRectangle(info.bounds);
        dc.SetBrush(qwx::mixColours(plain, info.grid->look.textColour(), 0.03));
        dc.DrawRectangle(strip);
        if (const qwx::Icon icon = FindThemedPng(device.driverInfo().iconName()); !icon.isEmpty())
            dc.DrawBitmap(icon.getBitmap(info.grid),
                          wxRect(icon.bitmapSize(info.grid)).CentreIn(strip).GetPosition(), true);

        const wxSystemColour special = isSelected ? wxSYS_COLOUR_HIGHLIGHTTEXT : wxSYS_COLOUR_GRAYTEXT;
        dc.SetTextForeground(isSelected || !device.isAvailable() ? qwx::systemColour(special)
                                                                 : info.grid->look.textColour());
        wxRect texts = info.bounds;
        texts.x += strip.width;
        texts.width -= strip.width;
        drawTexts(dc, texts.Deflate(besideCardText, aboveCardText), device, info.grid->GetFont());
    }

  private:
    static void drawTexts(wxDC& dc, const wxRect& area, const Display::DriverFactory& device,
                          const wxFont& font) {
        // Each font is set before the texts that use it are shortened and measured, as the widths
        // depend on it.
        dc.SetFont(nameFont(font));
        const quor::String name = qwx::ellipsizeEnd(device.name(), area.width, dc);
        dc.DrawText(name, area.GetTopLeft());
        const wxSize nameSize = dc.GetTextExtent(name);
        dc.SetFont(font);
        // The name has first claim on the width. The link gets the rest, less a gap of 10.
        const quor::String link = qwx::ellipsizeEnd(device.linkText(), area.width - nameSize.x - 10, dc);
        const int lineHeight = dc.GetCharHeight();
        // Aligns the lower edges of both texts: with a name 20 high and a line of 16, the link
        // starts 4 below the top.
        dc.DrawText(link, area.GetRight() - dc.GetTextExtent(link).x, area.y + nameSize.y - lineHeight);
        // Shortens the text in its middle: the serial number at its end distinguishes displays of the same
        // model.
        dc.DrawText(qwx::ellipsizeMiddle(device.description(), area.width, dc), area.x,
                    area.GetBottom() - lineHeight);
    }

    // Guarded because the model may be destroyed before the grid that uses this renderer.
    const quor::GuardedPtr<Display::DeviceModel> model;
};

} // namespace

DeviceListUI::DeviceListUI(wxWindow* parent, Display::DeviceModel& devices, bool isForSetup)
    : Panel(parent),
      grid(new qwx::CommandList(this, wxBORDER_THEME)),
      errorLabel(new qwx::Label(this, {}, wxST_ELLIPSIZE_END | wxST_NO_AUTORESIZE)),
      throbber(new qwx::Throbber(this)),
      refreshButton(quor::withHelpId("DeviceList/refresh", new qwx::Button(this, FindThemedPng("refresh")))),
      model(&devices) {
    setUpGrid();
    // Without a minimum width of 0, a long message could widen the whole panel. The label shortens
    // it instead, and the tooltip has the full text.
    errorLabel->SetMinSize({0, -1});
    auto footer = qwx::SizerChain::horizontal();
    footer.add(errorLabel, 1, wxALIGN_CENTER_VERTICAL)
        .add(throbber, 0, wxALIGN_CENTER_VERTICAL | wxRESERVE_SPACE_EVEN_IF_HIDDEN)
        .add(refreshButton);
    SetSizer(qwx::SizerChain::vertical().add(grid, 1, wxEXPAND).add(footer, 0, wxEXPAND).build());

    refreshButton->clicked.connect(this, [this] {
        if (model) model->refresh();
    });
    devices.currentDeviceChanged.connect(this, [this](const auto&) { showSelection(); });
    devices.scanned.connect(this, &DeviceListUI::showSelection);
    // Another setup may be for another car and its display, so the selection begins anew.
    if (isForSetup)
        devices.wantedChanged.connect(this, [this] {
            selected = nullptr;
            showSelection();
        });
    devices.busyChanged.connect(this, [this](bool) { showScanState(); });
    // Shows the present state first, as a scan may already be running. The refresh below comes
    // after the connections, so its busyChanged signal isn't missed.
    showScanState();
    // A display that was switched on since the last search doesn't announce itself.
    devices.refresh();
    // Until this time has passed, the program selects nothing itself: displays that answer late
    // could still turn an only display into one of several. A display that the user clicks on
    // earlier is kept.
    quor::TimerService::instance()
        .singleShot(Display::DriverEnumerator::timeToAnswer)
        ->fired.connect(this, [this] {
            hasBegun = true;
            if (model) showSelection();
        });
}

// The base class destroys the child windows after this class's members are gone, so the grid must
// no longer call back by then. The model may already have been destroyed.
DeviceListUI::~DeviceListUI() {
    grid->selectionChanged.disconnect(this);
    if (!model) return;
    model->currentDeviceChanged.disconnect(this);
    model->scanned.disconnect(this);
    model->wantedChanged.disconnect(this);
}

// Called once from the constructor, while the model surely exists.
void DeviceListUI::setUpGrid() {
    grid->setCellRenderer(new DeviceCardRenderer(*model));
    const int cardHeight = deviceCardHeight(*grid);
    grid->setRowHeight(cardHeight);
    int textWidth = 0;
    for (const Display::DriverFactoryPtr& device : model->rows())
        textWidth = std::max(textWidth, grid->GetTextExtent(device->description()).x);
    constexpr int border = 4;
    // The width is the square strip, the margins, the longest description at this time and the
    // border: 60 + 2 * 10 + 200 + 4 = 284 for a card height of 60 and a text of 200. Longer
    // descriptions that arrive later are shortened.
    grid->SetMinSize({cardHeight + 2 * besideCardText + textWidth + border, cardHeight + border});
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Single);
    grid->setDeleteKeyEnabled(false);
    grid->setEditTriggers({});
    grid->setModel(model.get());
    grid->Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        // Delayed until the grid has handled its new size, as the visible rows are only known
        // then.
        CallAfter(&DeviceListUI::revealSelection);
    });
    grid->selectionChanged.connect(this, [this](const auto&) { onGridSelection(); });
    // Clicking on the selected display also counts as choosing it.
    grid->viewport().Bind(wxEVT_LEFT_UP, [this](wxMouseEvent& event) {
        event.Skip();
        // The grid reports no change for a click on the selected row, yet the click must turn the
        // program's selection into the user's. A release beside the selected card is ignored.
        const auto& selection = grid->selection();
        if (!selection.isEmpty() &&
            grid->cellClientRect(selection.first().row(), 0).Contains(event.GetPosition()))
            onGridSelection();
    });
    grid->activated.connect(this, [this](const quor::ModelIndex& cell) {
        if (hasSelection() && grid->isSelected(cell.row(), cell.column())) deviceActivated.emit();
    });
}

// Returns the model's present entry and not `selected`, which may hold an older one. The range
// check covers a selection that outlasts its row.
Display::DriverFactoryPtr DeviceListUI::selectedDevice() const {
    if (!model || grid->selection().isEmpty()) return nullptr;
    const int row = grid->selection().first().row();
    return row >= 0 && row < model->rowCount() && model->rows()[row]->isAvailable() ? model->rows()[row]
                                                                                    : nullptr;
}

void DeviceListUI::onGridSelection() {
    // Selections changed by showSelection(), or by rows that move during a merge, aren't the
    // user's. Without this check they would be stored as a choice.
    if (isFollowingModel || !model || model->isMovingRows()) return;
    // If nothing usable is selected, the earlier choice is kept, but listeners still learn of the
    // change.
    if (const Display::DriverFactoryPtr chosen = selectedDevice()) {
        selected = chosen;
        isChosen = true;
    }
    showScanState();
    selectionChanged.emit();
}

void DeviceListUI::showSelection() {
    // Adopts the model's display only while there is none yet, so a later change in the model
    // doesn't replace what is selected here.
    if (!selected && hasBegun) {
        selected = model->currentDevice();
        isChosen = model->choice() != nullptr;
    }
    // A display that the program selected is deselected when the user has to choose one.
    const bool isCertain = isChosen || model->currentDevice();
    // `selected` itself isn't cleared. If a second display makes the choice uncertain and is then
    // switched off, the first one is selected again.
    const Display::DriverFactoryPtr shown = isCertain ? model->findAttached(selected) : nullptr;
    const int row = shown ? model->rowOf(*shown) : -1;
    isFollowingModel = true;
    if (row < 0) {
        grid->clearSelection();
    } else if (!grid->isSelected(row, 0)) {
        grid->setSelection(quor::ModelSelection(grid->indexOf(row, 0)));
    }
    isFollowingModel = false;
    // Doesn't scroll while the pointer is over the list.
    if (!IsShownOnScreen() || !grid->GetScreenRect().Contains(wxGetMousePosition())) revealSelection();
    showScanState();
    // Emitted here because onGridSelection() ignores the grid's own signal while
    // `isFollowingModel` is set.
    selectionChanged.emit();
}

void DeviceListUI::revealSelection() {
    if (!grid->selection().isEmpty()) grid->ensureVisible(grid->selection().first().row(), 0);
}

void DeviceListUI::setObjection(const quor::String& text) {
    if (text == objection) return;
    objection = text;
    showScanState();
}

void DeviceListUI::showScanState() {
    throbber->setRunning(model->isBusy());
    throbber->Show(model->isBusy());
    // One message is shown at a time: the request to choose comes first, then the objection to the
    // selected display, then the problems of the last scan.
    const bool isToChoose = hasBegun && !hasSelection() && model->hasDevices();
    const quor::String text = isToChoose          ? quor::translate("Choose a display")
                              : objection.empty() ? model->errorText()
                                                  : objection;
    // The label would take an ampersand as the mark of a shortcut key, so it is escaped there. The
    // tooltip gets the plain text.
    errorLabel->SetLabel(wxControl::EscapeMnemonics(text));
    errorLabel->SetToolTip(text);
    Layout();
}
