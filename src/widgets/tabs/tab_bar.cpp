/*
 * Shows tabs in a row and turns mouse, keyboard and menu input into a current tab and signals for
 * the owner. The bar owns the groups and their tabs; the strip arranges the tabs of one shown
 * group, and the painter draws from it. Selection changes end in makeCurrent, whose listeners may
 * destroy the bar, so code that goes on afterwards holds a guard. Changes of geometry end in
 * repaint, which also starts and stops the timer behind gliding, fading and repeated scrolling. A
 * left press begins a drag, and dragEnd decides whether the pressed button runs.
 */
#include "widgets/tabs/tab_bar.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include <wx/dcclient.h>
#include <wx/image.h>

#include "framework/base/translate.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/icon_sources.h"
#include "widgets/graphics/text_metrics.h"

namespace qwx {

namespace {

// A held scroll button steps once on the press, and then again whenever more than this time has
// passed.
constexpr double scrollInterval = 400; // milliseconds

const quor::Uuid& ungroupedId() {
    static const auto id = quor::Uuid::fromString("00000000-0000-0000-0000-000000000001");
    return id;
}

// Filled by a function because an initializer list would have to copy the unique_ptr elements.
std::vector<std::unique_ptr<TabGroup>> firstGroups() {
    std::vector<std::unique_ptr<TabGroup>> groups;
    groups.push_back(std::make_unique<TabGroup>(quor::translate("Ungrouped"), ungroupedId()));
    return groups;
}

/// Returns the icon with a margin around it. The current tab gets a coloured background.
Icon windowListIcon(const Icon& icon, const wxWindow& bar, bool isCurrent) {
    const auto bitmap = icon.bitmapAtPercent(dpiScalePercent(&bar));
    if (!bitmap.IsOk()) return {};
    // The margin counts bitmap pixels: at a scale factor of 1.5 it is 3, so a bitmap of 24 pixels
    // grows to 30.
    const int margin = static_cast<int>(std::lround(2 * bitmap.GetScaleFactor()));
    const auto picture = bitmap.ConvertToImage().Size(bitmap.GetSize() + wxSize(2 * margin, 2 * margin),
                                                      wxPoint(margin, margin));
    const Icon padded(wxBitmap(picture, 32, bitmap.GetScaleFactor()));
    if (!isCurrent) return padded;
    const quor::ColourRgba fill{51, 94, 168, 127};
    const quor::ColourRgba frame{51, 94, 168, 255};
    return Icon(std::make_shared<IconSourceBackground>(padded.source(), fill, frame, 1));
}

} // namespace

// The strip takes a reference to the first group, so `groups` has to be declared, and thus
// initialised, before `strip`. The callback lets the strip refresh a tab's text and width each
// time it places the tabs.
TabBar::TabBar(wxWindow* parent)
    : Panel(parent, 0),
      groups(firstGroups()),
      strip(*groups.front(), [this](TabItem& tab) { readText(tab); }) {
    setFocusRule(FocusRule::Accepts);
    setFocusBorder(true);
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxPaintDC dc(this);
        painter.paint(dc, *this, strip, current);
        // Drawn after the painter, or the tabs would cover the frame.
        paintFocusFrame(dc);
    });
    Bind(wxEVT_KEY_DOWN, &TabBar::onKeyDown, this);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        updateLayout();
    });
    // The second press of a fast double click arrives as a double-click event instead of a press,
    // so without it every other fast click on a scroll button would be lost.
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK, wxEVT_RIGHT_DOWN}) {
        Bind(type, &TabBar::onMouseDown, this);
    }
    for (const auto& type : {wxEVT_ENTER_WINDOW, wxEVT_MOTION}) {
        Bind(type, [this](wxMouseEvent& event) { updateHover(strip.hitTest(event.GetPosition())); });
    }
    Bind(wxEVT_LEAVE_WINDOW, [this](wxMouseEvent&) { updateHover({}); });
    strip.button(TabBarButton::Group).text = strip.group().name;
    updateHeight();
}

void TabBar::insertTab(const TabPage& page, const ClientTabInfo& info, int index) {
    const int count = static_cast<int>(strip.group().tabs.size());
    auto tab = std::make_unique<TabItem>();
    tab->info = info;
    tab->page = page;
    strip.insert(std::move(tab), index < 0 || index >= count ? count : index);
    repaint();
    tabAdded.emit(page);
}

// Works for tabs of hidden groups too. Only the removal of the bar's current tab selects another
// one and emits currentChanged, which happens before tabRemoved.
void TabBar::removeTab(const TabPage& page) {
    auto* group = groupOf(page);
    if (!group) return;
    const int index = group->indexOf(page);
    // Keeps the tab alive until the end of the method, as its address is still compared with the
    // current tabs below.
    const auto removed = std::move(group->tabs[index]);
    group->tabs.erase(group->tabs.begin() + index);
    if (group->current == removed.get()) group->current = nullptr;
    const quor::Guard self(this);
    if (current == removed.get()) {
        // Must not point at the removed tab any longer. If the group is now empty, makeCurrent
        // still reports the change, because its early return needs a tab.
        current = nullptr;
        setCurrentTab(index);
    }
    if (!self.isAlive()) return;
    relayout();
    tabRemoved.emit(page);
}

void TabBar::setCurrentTab(int index) {
    const auto& tabs = strip.group().tabs;
    const int last = static_cast<int>(tabs.size()) - 1;
    // After the last of three tabs was removed, index 2 is limited to 1, so the left neighbour
    // becomes current. An empty group gives null.
    makeCurrent(tabs.empty() ? nullptr : tabs[std::clamp(index, 0, last)].get());
}

// Also remembers the tab in its group, so that showGroup can return to it later. The signal comes
// last, because a listener may change or destroy the bar.
void TabBar::makeCurrent(TabItem* tab) {
    strip.group().current = tab;
    // Null passes on purpose: removeTab has already cleared `current`, and listeners still have to
    // learn that no tab is left.
    if (tab && tab == current) return;
    current = tab;
    if (tab) {
        tab->hover.clear();
        strip.scrollTo(*tab);
    }
    repaint();
    currentChanged.emit(currentPage());
}

bool TabBar::selectPage(const TabPage& page) {
    auto* group = groupOf(page);
    if (!group) return false;
    // Set before the group is shown, since showGroup makes the group's remembered tab current.
    group->current = group->find(page);
    if (group == &strip.group()) {
        makeCurrent(group->current);
    } else {
        showGroup(*group);
    }
    return true;
}

void TabBar::ensureVisible(const TabPage& page) {
    auto* group = groupOf(page);
    if (!group) return;
    // Showing another group emits currentChanged. A listener may destroy the bar or remove the
    // page, so the tab is looked up again afterwards.
    const quor::Guard self(this);
    if (group != &strip.group()) showGroup(*group);
    const auto* tab = self.isAlive() ? strip.group().find(page) : nullptr;
    if (!tab) return;
    strip.scrollTo(*tab);
    repaint();
}

// Asks the shown group first, which is the usual case. Returns null if the page has no tab, and
// callers rely on find() succeeding in the group they get.
TabGroup* TabBar::groupOf(const TabPage& page) const {
    if (strip.group().find(page)) return &strip.group();
    const auto found = std::ranges::find_if(groups, [&](const auto& group) { return group->find(page); });
    return found == groups.end() ? nullptr : found->get();
}

// Counts through the groups in order. With groups of 3 and 2 tabs, index 4 is past the first
// group, becomes 1, and gives the second tab of the second group.
TabItem* TabBar::itemAt(int index) const {
    if (index < 0) return nullptr;
    auto position = static_cast<std::size_t>(index);
    for (const auto& group : groups) {
        if (position < group->tabs.size()) return group->tabs[position].get();
        position -= group->tabs.size();
    }
    return nullptr;
}

int TabBar::tabCount() const {
    std::size_t count = 0;
    for (const auto& group : groups) count += group->tabs.size();
    return static_cast<int>(count);
}

TabPage TabBar::pageAt(int index) const {
    const auto* tab = itemAt(index);
    return tab ? tab->page : TabPage();
}

const ClientTabInfo& TabBar::tabDescription(const TabPage& page) const {
    // Static, so that the returned reference stays valid when there is no tab to refer to.
    static const ClientTabInfo none;
    const auto* group = groupOf(page);
    return group ? group->find(page)->info : none;
}

const ClientTabInfo& TabBar::tabDescription(int index) const {
    return tabDescription(pageAt(index));
}

void TabBar::setTabDescription(int index, const ClientTabInfo& info) {
    auto* tab = itemAt(index);
    if (!tab) return;
    tab->info = info;
    relayout();
}

// The tab stays in its group and shrinks to width 0. A current tab stays current even when it is
// hidden.
void TabBar::setTabHidden(const TabPage& page, bool hidden) {
    auto* group = groupOf(page);
    if (!group) return;
    group->find(page)->hidden = hidden;
    relayout();
}

bool TabBar::isTabHidden(const TabPage& page) const {
    const auto* group = groupOf(page);
    return !group || group->find(page)->hidden;
}

const TabGroup& TabBar::addGroup(const quor::String& name) {
    // The groups are held by pointer, so the strip's reference to the shown group survives when
    // the vector grows.
    groups.push_back(std::make_unique<TabGroup>(name));
    updateLayout();
    return *groups.back();
}

void TabBar::selectGroup(const quor::Uuid& id) {
    for (const auto& group : groups) {
        if (group->id == id) return showGroup(*group);
    }
}

// The tabs are placed before one is made current, as scrollTo works with their target positions.
// They jump, since gliding makes no sense for a row that was not visible. A group without a
// remembered tab starts with its first one.
void TabBar::showGroup(TabGroup& group) {
    strip.setGroup(group);
    strip.button(TabBarButton::Group).text = group.name;
    strip.placeTabs(false);
    setCurrentTab(std::max(0, group.indexOf(group.current)));
}

void TabBar::setOptions(const TabBarOptions& options) {
    strip.options = options;
    updateLayout();
}

void TabBar::setFramed(bool framed) {
    strip.framed = framed;
    // The unframed bar is 2 pixels higher, so the minimum height changes as well as the layout.
    updateHeight();
    updateLayout();
}

void TabBar::setTransformer(TabBarTransformer* newTransformer) {
    transformer = newTransformer;
    updateLayout();
}

bool TabBar::SetFont(const wxFont& font) {
    if (!Panel::SetFont(font)) return false;
    for (const auto& group : groups) {
        for (const auto& tab : group->tabs) tab->text.clear(); // makes it be measured again
    }
    updateHeight();
    updateLayout();
    return true;
}

// Called by the strip for each tab it places. Measuring is done only if the text differs from the
// stored one, so a change of font has to clear the stored text first.
void TabBar::readText(TabItem& tab) const {
    auto text = transformer ? transformer->tabLabel(tab.page, tab.info.label) : tab.info.label;
    if (text == tab.text) return;
    tab.text = std::move(text);
    tab.textWidth = MeasureDc(GetFont()).GetTextExtent(tab.text).x;
}

void TabBar::updateHeight() {
    // With text 16 pixels high, the bar gets 22 pixels if framed and 24 if not.
    const int text = std::max(MeasureDc(GetFont()).GetTextExtent(L"Ag").y, 16);
    SetMinSize({-1, (strip.framed ? 0 : 2) + 4 + text + 2});
}

void TabBar::updateLayout() {
    const auto size = GetClientSize();
    // With up to one group besides "Ungrouped" the group button is a square as high as the bar;
    // from three groups on it is wide enough for a name.
    const bool showsName = groups.size() > 2;
    strip.resize(size, showsName ? MeasureDc(GetFont()).GetTextExtent(L"Ungrouped12345").x : size.y);
    repaint();
}

// For changes to tabs while the bar's size and buttons stay the same. The tabs glide to their new
// places, while updateLayout makes them jump.
void TabBar::relayout() {
    strip.placeTabs(true);
    repaint();
}

void TabBar::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const int step = key == WXK_LEFT || key == WXK_NUMPAD_LEFT     ? -1
                     : key == WXK_RIGHT || key == WXK_NUMPAD_RIGHT ? 1
                                                                   : 0;
    // Other keys, and arrows with modifiers, are passed on for others to handle.
    if (step == 0 || event.HasAnyModifiers()) return event.Skip();
    const auto& tabs = strip.group().tabs;
    // Hidden tabs are stepped over, and the ends do not wrap around. Without a current tab the
    // index is -1, so the right arrow starts at the first tab and the left arrow does nothing.
    int next = currentIndex() + step;
    while (next >= 0 && next < int(tabs.size()) && tabs[next]->hidden) next += step;
    if (next >= 0 && next < int(tabs.size())) makeCurrent(tabs[next].get());
}

void TabBar::onMouseDown(wxMouseEvent& event) {
    const auto hit = strip.hitTest(event.GetPosition());
    // Making a tab current runs listeners, which may destroy the bar.
    const quor::Guard self(this);
    if (hit.tab) makeCurrent(hit.tab);
    if (!self.isAlive()) return;
    const int step = hit.button == TabBarButton::ScrollLeft    ? -1
                     : hit.button == TabBarButton::ScrollRight ? 1
                                                               : 0;
    if (step != 0) strip.scrollBy(step);
    if (event.GetButton() == wxMOUSE_BTN_LEFT) {
        // Brings `lastTick` up to date while the old scroll direction still applies, so that the
        // next tick counts only time after the press.
        if (timer) onTick(); // the time before the press must not count
        scrollDirection = step;
        scrollTime = 0;
        press(hit.button);
        // Only compared with null, as a listener may have removed the tab since the hit test.
        isTabPressed = hit.tab != nullptr;
        isReleased = false;
        DragEventHandler::beginDrag(this, event.GetButton(), ClientToScreen(event.GetPosition()));
    }
    // Tests again, because the selection, the tabs and the pressed button may have changed since
    // the first test.
    updateHover(strip.hitTest(event.GetPosition()));
}

// Keeps at most one button pressed: the previous one is released first, and an empty value
// releases without pressing another.
void TabBar::press(std::optional<TabBarButton> button) {
    if (pressedButton) strip.button(*pressedButton).pressed = false;
    if (button) strip.button(*button).pressed = true;
    pressedButton = button;
    Refresh();
}

void TabBar::updateHover(const TabBarLayout::Hit& hit) {
    // The current tab and a pressed button have a look of their own, so their hover effect is
    // cleared at once instead of fading.
    const auto show = [](TabItem& item, bool isHovered, bool isSuppressed) {
        if (isSuppressed) {
            item.hover.clear();
        } else {
            item.hover.fadeTo(isHovered);
        }
    };
    for (const auto& tab : strip.group().tabs) show(*tab, tab.get() == hit.tab, tab.get() == current);
    for (const auto id : allTabBarButtons) {
        auto& button = strip.button(id);
        show(button, hit.button == id, button.pressed);
    }
    // Set only on a change, as this runs for every mouse movement.
    if (const auto tip = toolTipAt(hit); tip != GetToolTipText()) SetToolTip(tip);
    repaint();
}

quor::String TabBar::toolTipAt(const TabBarLayout::Hit& hit) const {
    if (hit.tab) {
        const auto& tip = hit.tab->info.toolTip;
        return transformer ? transformer->tabToolTip(hit.tab->page, tip) : tip;
    }
    if (!hit.button) return {};
    switch (*hit.button) {
        case TabBarButton::NewTab:
            return quor::translate("New Tab");
        case TabBarButton::WindowList:
            return quor::translate("Tabs...");
        case TabBarButton::Close:
            return quor::translate("Close Selected Tab");
        case TabBarButton::ScrollLeft:
            return quor::translate("Scroll Left");
        case TabBarButton::ScrollRight:
            return quor::translate("Scroll Right");
        case TabBarButton::Group:
            break;
    }
    return {};
}

void TabBar::dragStart(const DragInfo&) {
    // A press on a tab has made it current, so the current tab is the one to drag. Presses on
    // buttons or empty space drag nothing.
    if (!strip.options.reorderByDragging || !isTabPressed || !current) return;
    dragOrigin = current->x.now();
    current->dragged = true;
}

void TabBar::dragMove(const DragInfo& info) {
    if (!current || !current->dragged) return;
    // Adds the pointer's whole way to the starting place, so errors do not add up. A tab at 120,
    // pressed at 130 with the pointer now at 180, goes to 170.
    strip.drag(*current, dragOrigin + info.position.x - info.startPosition.x);
    repaint();
}

// Only notes how the press ended; dragEnd acts on it. dragClick does the same for a press without
// dragging.
bool TabBar::dragDrop(bool cancelled, const DragInfo&) {
    isReleased = !cancelled;
    return true;
}

void TabBar::dragEnd(bool, const DragInfo& info) {
    scrollDirection = 0;
    strip.endDragging();
    // Copied, because press({}) below clears the member. The button runs only if the pointer is
    // still over it at the end.
    const auto button = pressedButton;
    const auto hit = strip.hitTest(ScreenToClient(info.position));
    press({});
    updateHover(hit);
    if (isReleased && button && hit.button == button) run(*button); // last, as it may destroy the bar
}

void TabBar::run(TabBarButton button) {
    switch (button) {
        case TabBarButton::NewTab:
            newTabRequested.emit();
            break;
        case TabBarButton::WindowList:
            showWindowList();
            break;
        case TabBarButton::Close:
            if (current) closeRequested.emit(current->page);
            break;
        case TabBarButton::Group:
            showGroupMenu();
            break;
        case TabBarButton::ScrollLeft:
        case TabBarButton::ScrollRight:
            break; // they work while they are pressed
    }
}

void TabBar::showWindowList() {
    MenuPopup menu(strip.options.groupButton ? strip.group().name : quor::String());
    for (const auto& tab : strip.group().tabs) {
        // The entry keeps the page, not the tab's address, so choosing it is harmless if the tab
        // is gone: selectPage then just returns false.
        menu.append(tab->info.label, windowListIcon(tab->info.icon, *this, tab.get() == current),
                    [this, page = tab->page] { selectPage(page); });
    }
    // The shown group's tabs stand at the top level. With several groups, each one, including the
    // shown one, follows as a submenu.
    if (groups.size() > 1) menu.AppendSeparator();
    for (std::size_t index = 0; groups.size() > 1 && index < groups.size(); ++index) {
        auto* tabs = menu.appendSubMenu(groups[index]->name);
        for (const auto& tab : groups[index]->tabs) {
            tabs->append(tab->info.label, tab->info.icon, [this, page = tab->page] { selectPage(page); });
        }
    }
    popUpBelow(TabBarButton::WindowList, menu);
}

void TabBar::showGroupMenu() {
    MenuPopup menu;
    if (strip.options.newGroupEntry) {
        menu.append(quor::translate("New Group..."), [this] { newGroupRequested.emit(); });
    }
    if (strip.options.manageGroupsEntry) {
        menu.append(quor::translate("Manage..."), [this] { manageGroupsRequested.emit(); });
    }
    // Without entries above it, the separator would be the menu's first line.
    if (menu.GetMenuItemCount() > 0) menu.AppendSeparator();
    for (const auto& group : groups) {
        menu.appendCheck(group->name, group.get() == &strip.group(),
                         [this, id = group->id] { selectGroup(id); });
    }
    popUpBelow(TabBarButton::Group, menu);
}

// PopupMenu returns only after the menu has closed, so callers can keep the menu in a local
// variable.
void TabBar::popUpBelow(TabBarButton button, wxMenu& menu) {
    PopupMenu(&menu, strip.button(button).x.now(), GetClientSize().y);
}

// Has to follow each change that may start or end a movement, as it keeps the timer in step with
// it. Unframed bars show a scroll arrow only if there is something to scroll to on that side.
void TabBar::repaint() {
    strip.button(TabBarButton::ScrollLeft).showsIcon = strip.framed || strip.canScrollLeft();
    strip.button(TabBarButton::ScrollRight).showsIcon = strip.framed || strip.canScrollRight();
    Refresh();
    const bool isMoving = scrollDirection != 0 || strip.isMoving();
    if (isMoving == bool(timer)) return;
    if (isMoving) {
        timer = AnimTimer::smoothInstance();
        timer->tick.connect(this, &TabBar::onTick);
        // Without this, the first tick would count the whole time since the timer last ran, and
        // movements would jump to their end.
        lastTick = std::chrono::steady_clock::now();
    } else {
        timer->tick.disconnect(this);
        timer.reset();
    }
}

// Advances by the time that really passed, so the speed does not depend on the tick rate. The
// repaint at the end stops the timer once nothing moves.
void TabBar::onTick() {
    const auto now = std::chrono::steady_clock::now();
    const std::chrono::duration<double, std::milli> passed = now - std::exchange(lastTick, now);
    strip.advance(passed.count());
    scrollOn(passed.count());
    repaint();
}

void TabBar::scrollOn(double milliseconds) {
    if (scrollDirection == 0) return;
    scrollTime += milliseconds;
    // With ticks of 16 ms, the 25th reaches exactly 400 and does not count yet; the 26th makes a
    // step.
    if (scrollTime <= scrollInterval) return;
    scrollTime = 0; // not `-=`, so that the user sees each step even if ticks come late
    strip.scrollBy(scrollDirection);
}

} // namespace qwx
