/*
 * Sums up the check messages of the open setup in one line and keeps that line current. A change
 * of setup goes through follow() and a change of messages through updateLater(); both end in
 * update(), which works out the severity, icon, text and tool tip that paint() then reads.
 * update() also starts a flash: it notes the time and subscribes to a clock, whose ticks repaint
 * the panel until a second has passed. A null model stands for no open setup.
 */
#include "checks/setup_check_status_panel.h"

#include <wx/dcbuffer.h>

#include "checks/setup_check_view.h"
#include "framework/base/translate.h"
#include "framework/services/help_ids.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/settings_changed_event.h"

using quor::String;
using quor::translate;

namespace {

struct CheckStatusLook {
    // Passed to translate(). In the rows with %0, update() fills in the number of messages.
    const char* text;
    // The background at the start of a flash, before it fades to the normal colour.
    wxImage::RGBValue tint;
};

/// Indexed by the severity.
const CheckStatusLook checkStatusLooks[] = {
    {"No Issues", {127, 127, 127}},      {"%0 Error(s)", {170, 127, 127}}, {"%0 Warning(s)", {170, 170, 127}},
    {"%0 Messages(s)", {127, 127, 170}}, {"%0 Debug(s)", {127, 127, 127}},
};

/// True if the setup is locked. Locked setups can't be checked.
bool isLocked(const SetupCheckModel& model) {
    return model.getSetup().getSetupKind() == Setup::Kind::Locked;
}

} // namespace

SetupCheckStatusPanel::SetupCheckStatusPanel(wxWindow* parent)
    : Panel(parent, wxFULL_REPAINT_ON_RESIZE, "SetupCheckStatusPanel") {
    // wxAutoBufferedPaintDC needs this style. The background isn't erased beforehand, so paint()
    // has to fill the whole area itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    setFocusRule(qwx::FocusRule::Refuses);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent&) { onContextMenu(); });
    Bind(qwx::EVT_SETTINGS_CHANGED, [this](wxEvent&) { runGuarded(this, [this] { followSettings(); }); });
    Bind(wxEVT_LEFT_DCLICK,
         [](wxMouseEvent&) { qwx::ActionHandler::instance().findByName("actions/setupCheck")->trigger(); });
    CurrentSetup::instance().changed.connect(this, &SetupCheckStatusPanel::follow);
    // The signal reports only later changes, so the setup that is already open is passed in here.
    // This also gives the panel its first icon and text.
    follow(CurrentSetup::instance().get());
}

SetupCheckStatusPanel::~SetupCheckStatusPanel() = default;

void SetupCheckStatusPanel::follow(const std::shared_ptr<Setup>& setup) {
    // Without this, messages of the former setup would go on triggering updates.
    if (model) model->changed.disconnect(this);
    model = setup ? &setup->getSetupCheck() : nullptr;
    if (model) model->changed.connect(this, &SetupCheckStatusPanel::updateLater);
    // Runs at once instead of through updateLater(), so that the numbers of the former setup don't
    // linger.
    update();
}

void SetupCheckStatusPanel::followSettings() {
    if (!model || !model->isLive()) return;
    // A change of settings isn't an edit of the setup, so the items are marked as due by hand
    // before the check runs.
    model->makeAllDue();
    const SetupUndoScope scope(model->getSetup(), SetupUndoScope::Mode::Amend);
    runSetupCheck(*model, SetupCheckKind::Can);
}

void SetupCheckStatusPanel::updateLater() {
    // std::exchange() returns the old flag, so a burst of changes queues one update: of 200
    // changes in a row, the first calls CallAfter() and the others do nothing. update() clears the
    // flag again.
    if (!std::exchange(isUpdatePending, true)) CallAfter(&SetupCheckStatusPanel::update);
}

void SetupCheckStatusPanel::update() {
    isUpdatePending = false;
    lastUpdate = std::chrono::steady_clock::now();
    // During a flash the clock is already connected. Then only the start time moves, and the full
    // second begins again.
    if (!clock) {
        clock = qwx::AnimTimer::instance();
        clock->tick.connect(this, &SetupCheckStatusPanel::onTick);
    }

    const std::array<size_t, 5> counts = model ? model->countBySeverity() : std::array<size_t, 5>{};
    // Index 0 means no messages and is skipped. Lower indices are worse, so the first count above
    // zero decides: {0, 0, 3, 5, 0} gives number 2 and the text "3 Warning(s)".
    const auto worst = std::find_if(counts.begin() + 1, counts.end(), [](size_t count) { return count > 0; });
    const size_t number = worst == counts.end() ? 0 : worst - counts.begin();
    severity = static_cast<SetupCheckSeverity>(number);
    // A locked setup without messages is unchecked, not free of issues, so it gets another icon
    // and text. The severity stays at 0, which keeps the flash grey.
    const bool isUnchecked = number == 0 && model && isLocked(*model);
    icon = setupCheckSeverityIcon(isUnchecked ? SetupCheckSeverity::Info : severity);
    summary = translate(isUnchecked ? "Not checked" : checkStatusLooks[number].text);
    if (number != 0) summary = summary.arg(*worst);

    // describeMessages() filters by the severity, so this has to come after the severity is set.
    const String tip = quor::helpId("StatusBar/SetupCheck").tip + describeMessages();
    if (tip != GetToolTipText()) SetToolTip(tip);
    Refresh();
    // Comes last, so that listeners already get the new values from state() and text().
    updated.emit();
}

String SetupCheckStatusPanel::describeMessages() const {
    if (!model) return {};
    if (model->rows().empty()) return isLocked(*model) ? "\n\n" + textWithoutMessages(model.get()) : String();
    constexpr int mostMessages = 6;
    String text = "\n\n";
    int count = 0;
    for (const auto& item : model->rows())
        if (item->severity == severity && ++count <= mostMessages) text += item->message + "\n";
    // The loop goes on counting past the limit to get this number: 9 messages of the severity give
    // six lines and "and 3 more".
    if (count > mostMessages) text += translate("and %0 more").arg(count - mostMessages).text() + "\n";
    return text;
}

double SetupCheckStatusPanel::fadedShare() const {
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - lastUpdate;
    return std::min(seconds.count(), 1.0);
}

void SetupCheckStatusPanel::onTick() {
    // The exact comparison works because fadedShare() caps its result at 1.0. The Refresh() below
    // then paints the last frame, without any tint.
    if (fadedShare() == 1) {
        clock->tick.disconnect(this);
        clock = nullptr;
    }
    Refresh();
}

void SetupCheckStatusPanel::onContextMenu() {
    qwx::MenuPopup menu;
    const auto recheck = [this] {
        if (model) runGuarded(this, [this] { clearAndRecheck(*model); });
    };
    menu.append(translate("Refresh"), FindThemedPng("refresh"), recheck)
        ->SetHelp(translate("Clear setup check messages and re-check the setup"));
    qwx::popUpContextMenu(*this, menu);
}

void SetupCheckStatusPanel::paint() {
    wxAutoBufferedPaintDC dc(this);
    const wxImage::RGBValue tint = checkStatusLooks[static_cast<size_t>(severity)].tint;
    dc.SetBackground(qwx::mixColours({tint.red, tint.green, tint.blue}, GetBackgroundColour(), fadedShare()));
    dc.Clear();
    dc.SetFont(GetFont());
    dc.SetTextForeground(GetForegroundColour());

    constexpr int gap = 4;
    const int height = GetClientSize().y;
    const wxSize iconSize = icon.bitmapSize(this);
    if (!icon.isEmpty()) dc.DrawBitmap(icon.getBitmap(this), 0, (height - iconSize.y) / 2, true);
    dc.DrawText(summary, iconSize.x + gap, (height - dc.GetCharHeight()) / 2);
}
