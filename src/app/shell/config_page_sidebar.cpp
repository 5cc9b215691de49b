/*
 * Splits the side bar into two siblings: the bar, which only reserves room in the layout, and a
 * sheet over it, which holds the list and the buttons. The sheet can therefore grow over the page
 * without a new layout. Pointer events start an animation that waits and then widens the sheet;
 * from then on `watch` looks for a reason to close it, and `slideBack` returns it to the bar's
 * width. `slidOut` and `hasChosen` carry the state between these steps.
 */
#include "app/shell/config_page_sidebar.h"

#include "app/shell/page_list.h"
#include "framework/models/settings.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"

namespace {

constexpr char expandedSetting[] = "ConfigPageSidebar/expanded";
constexpr char lockedSetting[] = "ConfigPageSidebar/locked";
constexpr int sidebarEdge = 1;
constexpr std::chrono::milliseconds slideTime(150);
/// The list waits for this share of slideTime, as the pointer may only pass.
constexpr double slidePatience = 100.0 / 150;

qwx::SmartColour sidebarColour() {
    return qwx::SmartColour("Preferences/MainTabBackground");
}

bool isPointerOver(const wxWindow& window) {
    // Asks for the real pointer position, so the answer doesn't depend on which window got an
    // event.
    return window.GetScreenRect().Contains(wxGetMousePosition());
}

} // namespace

ConfigPageSidebar::ConfigPageSidebar(wxWindow* parent, const std::function<void(PageList&)>& fill)
    : Panel(parent, 0, "ConfigPageSidebar"),
      sheet(new qwx::Panel(parent)),
      pages(new PageList(sheet)),
      expandButton(new qwx::Button(sheet, FindThemedPng("expand-right"), {}, wxBORDER_NONE)),
      lockButton(new qwx::Button(sheet, FindThemedPng("lock"), {}, wxBORDER_NONE)),
      expanded(quor::appSettings().getValue(expandedSetting, false).toBool()),
      locked(quor::appSettings().getValue(lockedSetting, false).toBool()) {
    setFocusRule(qwx::FocusRule::Refuses);
    sheet->setBackgroundSmartColour(sidebarColour());
    pages->setBackgroundSmartColour(sidebarColour());
    pages->setScrollBarsShown(false);
    // Comes before `layOutSheet`, which takes the size of the buttons from the height of a row.
    pages->SetFont(pages->GetFont().Bold());
    fill(*pages);
    layOutSheet();

    expandButton->clicked.connect(this, [this] { setExpanded(!expanded); });
    lockButton->clicked.connect(this, [this] { setLocked(!locked); });
    pages->chosen.connect(this, [this] {
        hasChosen = true;
        // A click on the part that covers the page closes the sheet at once. After a click over
        // the bar itself it stays until the pointer leaves the bar.
        if (!isPointerOver(*this)) slideBack();
    });
    // The sheet covers the bar, so the pointer's events go to the sheet's parts and not to the
    // bar.
    for (wxWindow* const part :
         std::initializer_list<wxWindow*>{&pages->viewport(), expandButton, lockButton})
        for (const auto& type : {wxEVT_ENTER_WINDOW, wxEVT_MOTION, wxEVT_LEFT_DOWN})
            part->Bind(type, &ConfigPageSidebar::onPointer, this);
    // A sheet that is out keeps its width and takes only the new height.
    Bind(wxEVT_SIZE, [this](wxSizeEvent&) { placeSheet(slidOut ? sheet->GetSize().x : GetSize().x); });

    applyState();
    quor::AssignHelpId("ConfigPageSidebar/expand", expandButton);
    quor::AssignHelpId("ConfigPageSidebar/lock", lockButton);
}

void ConfigPageSidebar::layOutSheet() {
    auto column = qwx::SizerChain::vertical(0);
    pages->SetMinSize(wxSize(1, 1));
    column.add(pages, 1, wxEXPAND);
    for (qwx::Button* const button : {expandButton, lockButton}) {
        button->SetMinSize(wxSize(pages->rowHeight(), pages->rowHeight()));
        column.add(button);
    }
    auto* const edge = new qwx::Panel(sheet);
    edge->setFocusRule(qwx::FocusRule::Refuses);
    edge->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNSHADOW));
    edge->SetMinSize(wxSize(sidebarEdge, 1));
    sheet->SetSizer(qwx::SizerChain::horizontal(0).add(column, 1, wxEXPAND).add(edge, 0, wxEXPAND).build());
}

void ConfigPageSidebar::setExpanded(bool on) {
    changeState(expanded, on, expandedSetting);
}

void ConfigPageSidebar::setLocked(bool on) {
    changeState(locked, on, lockedSetting);
}

// Serves both switches, with `state` as the flag to change. Switching one on closes the sheet,
// because `beginSliding` refuses to work when the bar is expanded or locked. Switching one off
// leaves the sheet alone.
void ConfigPageSidebar::changeState(bool& state, bool on, const char* setting) {
    state = on;
    quor::appSettings().setValue(setting, on);
    if (on) slideBack();
    applyState();
    // The layout resizes the bar, whose size event then gives the sheet the same width.
    qwx::layoutFromTop(this);
}

void ConfigPageSidebar::applyState() {
    pages->setToolTipsEnabled(!expanded);
    // wxWidgets keeps the best size once it is computed, so without this the layout would use the
    // width of the old state.
    InvalidateBestSize();
    expandButton->setIcon(FindThemedPng(expanded ? "collapse-left" : "expand-right"));
    lockButton->setFaceColour(locked ? qwx::SmartColour(wxSYS_COLOUR_BTNSHADOW) : sidebarColour(),
                              qwx::SmartColour(wxSYS_COLOUR_BTNTEXT));
}

wxSize ConfigPageSidebar::DoGetBestSize() const {
    // The height can be 1, because the sizer in `ConfigureTab` stretches the bar. With rows 24
    // high, the collapsed bar is 24 + 1 = 25 wide.
    return {expanded ? expandedWidth() : pages->rowHeight() + sidebarEdge, 1};
}

int ConfigPageSidebar::expandedWidth() const {
    // With a widest title of 120 and rows 24 high, this gives 120 + 36 + 1 = 157.
    return pages->widestTitle() + pages->rowHeight() * 3 / 2 + sidebarEdge;
}

void ConfigPageSidebar::placeSheet(int width) {
    // The bar's position fits the sheet as it is, since both have the same parent.
    sheet->SetSize(wxRect(GetPosition(), wxSize(width, GetSize().y)));
}

void ConfigPageSidebar::onPointer(wxMouseEvent& event) {
    event.Skip();
    // Once the sheet is out, `watch` is in charge, and movements must not start the animation
    // again.
    if (slidOut) return;
    if (event.LeftDown()) sliding.reset();
    // A press sets the mark, entering a part clears it, and a movement leaves it as it was. After
    // a click the list therefore doesn't slide out until the pointer enters a part again.
    hasChosen = event.LeftDown() || (hasChosen && !event.Entering());
    if (!hasChosen) beginSliding();
}

void ConfigPageSidebar::beginSliding() {
    if (expanded || locked || slidOut) return;
    if (!sliding) sliding.emplace(slideTime, [this](double progress) { slide(progress); });
    sliding->start();
}

void ConfigPageSidebar::slide(double progress) {
    if (!isPointerOver(*sheet)) return slideBack();
    if (progress < slidePatience) return;
    // The wait takes 100 of the 150 ms; the rest is mapped to 0 to 1 and squared, so the sheet
    // starts slowly. At 125 ms `share` is 0.5: from a start of 26 to a full width of 157, the
    // sheet is 131 * 0.25 + 26 = 58.75 wide, cut to 58.
    const double share = (progress - slidePatience) / (1 - slidePatience);
    const int start = GetSize().x + 1;
    placeSheet(int((expandedWidth() - start) * share * share + start));
    // What follows runs only once, at the first step that moves the sheet.
    if (std::exchange(slidOut, true)) return;
    pages->setToolTipsEnabled(false); // the list shows the names itself
    lastPointer = wxGetMousePosition();
    sheet->Raise();
    qwx::App::addTransientWindow(this, [this](wxEvent& event) {
        watch(event);
        return int(qwx::App::Event_Skip);
    });
}

void ConfigPageSidebar::slideBack() {
    sliding.reset();
    // Callers needn't know the state: a waiting animation has ended above, and the rest is only
    // for a sheet that is out.
    if (!std::exchange(slidOut, false)) return;
    hasChosen = false;
    pages->setToolTipsEnabled(!expanded);
    qwx::App::removeTransientWindow(this);
    placeSheet(GetSize().x);
}

void ConfigPageSidebar::watch(const wxEvent& event) {
    if (const auto* const activation = dynamic_cast<const wxActivateEvent*>(&event)) {
        if (!activation->GetActive()) slideBack();
        return;
    }
    // Other events may come during layout or painting, when no size may change.
    const auto* const mouse = dynamic_cast<const wxMouseEvent*>(&event);
    // Idle events count too, as the pointer may leave without a mouse event that reaches the
    // program.
    if (!mouse && !(event.GetEventType() == wxEVT_IDLE && event.GetEventObject() == this)) return;
    const wxPoint pointer = wxGetMousePosition();
    const bool hasMoved = std::exchange(lastPointer, pointer) != pointer;
    // After a choice only the bar counts as inside, so the sheet closes when the pointer moves off
    // it. Before that, the whole sheet counts.
    const bool isInside = isPointerOver(hasChosen ? *this : *sheet);
    // A pointer at rest doesn't close the sheet, even if it is outside; it takes a movement or a
    // press.
    if ((hasMoved || (mouse && mouse->ButtonDown())) && !isInside) slideBack();
}
