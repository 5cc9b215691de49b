/*
 * Connects the channel list with the timer editor: a selection in the list becomes the channel of
 * the editor, and a new setup decides which kind of timer the list creates.
 */
#include "features/events/timers_tab.h"

#include "features/events/timer_editor.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/layout/scrolled_form.h"

TimersTab::TimersTab(wxWindow* parent)
    : ChannelListTab(parent, {.name = "TimersTab",
                              .filter = ChannelFlag::Timer,
                              .newChannelKind = ChannelKind::PerformanceTimer,
                              .listTitle = "Timer Channel",
                              .editorWidth = 520,
                              .remembersLayout = false}),
      editor(new TimerEditor(editorArea)) {
    quor::AssignHelpId("TimersTab/channels", channelList);
    setEditor(editor);
}

void TimersTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The editor lets go of its channel before the base class changes the setup, so it doesn't
    // hold on to a channel of the former one during the switch.
    editor->setChannel(nullptr);
    ChannelListTab::setSetup(newSetup);
    if (!newSetup) return;
    const bool hasPerformanceTimers = newSetup->getDisplayType().supportsSensor(TID_PERFORMANCE_TIMER);
    channelList->setNewChannelKind(hasPerformanceTimers ? ChannelKind::PerformanceTimer
                                                        : ChannelKind::Stopwatch);
}

void TimersTab::showSelection() {
    editor->setChannel(channelList->selectedChannel());
}
