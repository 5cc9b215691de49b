/*
 * Edits the messages of a notification channel in the shared table, and three times below it.
 * createEditOf ties each field to one Time value, and refresh must read that same value back into
 * the field. messages() is made anew for the current channel on each call, so neither the fields
 * nor the table's add function keep a former channel.
 */
#include "features/logic/logic_editor_page_notification.h"

#include "features/logic/notification_message_model.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/layout/sizer_chain.h"

using Time = NotificationMessages::Time;

LogicEditorPageNotification::LogicEditorPageNotification(wxWindow* parent)
    : LogicEditorPage(parent, std::make_unique<NotificationMessageModel>(),
                      "LogicEditorPageNotification/conditionEditor"),
      onTime(createEditOf(Time::On, "LogicEditorPageNotification/editOnTime")),
      offTime(createEditOf(Time::Off, "LogicEditorPageNotification/editOffTime")),
      minOnTime(createEditOf(Time::MinimumOn, "LogicEditorPageNotification/editMinOnTime")) {
    quor::AssignHelpId("LogicEditorPageNotification/conditionGrid", &table->grid());
    table->addItems = [this](SetupGroup&) { return SetupItems{messages().addMessage()}; };
    restoreColumns();

    constexpr int centred = wxALIGN_CENTRE_VERTICAL;
    auto times = qwx::SizerChain::flex(0, 2);
    times.add(createLabel("LogicEditorPageNotification/labelOnTime"), 0, centred).add(onTime);
    times.add(createLabel("LogicEditorPageNotification/labelOffTime"), 0, centred).add(offTime);
    times.add(createLabel("LogicEditorPageNotification/labelMinOnTime"), 0, centred).add(minOnTime);
    auto page = qwx::SizerChain::vertical();
    page.add(createDivider("LogicEditorPageNotification/messagesBox"), 0, wxEXPAND).add(table, 1, wxEXPAND);
    page.add(createDivider("LogicEditorPageNotification/timeoutsBox"), 0, wxEXPAND).add(times);
    SetSizer(page.build());
    // Comes last, as refresh writes to the table and to all three time fields.
    reload();
}

// Runs while the members are still being initialised. That works because the function it passes on
// uses messages() only when a time is committed.
qwx::DoubleEdit* LogicEditorPageNotification::createEditOf(Time time, std::string_view helpKey) {
    return createTimeEdit(helpKey, [this, time](double seconds) { messages().setSeconds(time, seconds); });
}

void LogicEditorPageNotification::refresh() {
    LogicEditorPage::refresh();
    // sensorItem() is tested before channel() is dereferenced. Without a sensor the whole page is
    // disabled.
    Enable(sensorItem() && channel()->getSetup().getSetupKind() != Setup::Kind::Locked);
    showTime(*onTime, messages().seconds(Time::On));
    showTime(*offTime, messages().seconds(Time::Off));
    showTime(*minOnTime, messages().seconds(Time::MinimumOn));
}
