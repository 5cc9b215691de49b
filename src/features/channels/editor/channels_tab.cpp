/*
 * Joins the channel list and the editor. The list's selection and filter go to the editor, and a
 * channel followed in the editor is shown in the list. Apart from that, plugInChannelWindows()
 * stores factory functions in shared hooks, through which other code opens these windows.
 */
#include "features/channels/editor/channels_tab.h"

#include "features/channels/editor/channel_editor.h"
#include "features/events/channel_event_property_editor.h"
#include "features/events/on_change_trigger_editor.h"
#include "features/logic/add_channel_dialog.h"
#include "screens/page_properties.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_windows.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/windows/run_guarded.h"

ChannelsTab::ChannelsTab(wxWindow* parent)
    : ChannelListTab(parent, {.name = "ChannelsTab"}), editor(new ChannelEditor(editorArea)) {
    channelList->modelChanged.connect(this, [this](const ChannelFilterModel* list) {
        // Without a list, the editor keeps the filter it had.
        if (list) editor->setListFilter(list->getFilter());
    });
    editor->channelFollowed.connect(
        this, [this](UnifiedChannel& channel) { channelList->showItem(*channel.item()); });
    // In a lower window, the whole page scrolls, so that some lines of the conversion stay visible.
    constexpr int leastLines = 26;
    // The -1 leaves the width open. With a line height of 16 pixels, the editor is at least 416
    // high.
    editor->SetMinSize({-1, leastLines * qwx::guiFontLineHeight()});
    setEditor(editor);
}

void ChannelsTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The editor comes first, so that it already has the new setup if the list reports a selection
    // while it changes over.
    editor->setSetup(newSetup);
    ChannelListTab::setSetup(newSetup);
}

void ChannelsTab::showSelection() {
    editor->setChannels(channelList->selectedChannels());
}

bool ChannelsTab::copySensor() {
    editor->copySensor();
    // Tells the caller that the tab handles the command, whatever the editor could copy.
    return true;
}

bool ChannelsTab::pasteSensor() {
    editor->pasteSensor();
    return true;
}

bool ChannelsTab::Show(bool show) {
    editor->Show(show);
    return ChannelListTab::Show(show);
}

void plugInChannelWindows() {
    channelWindows().createScalingDialog = createChannelScalingDialog;
    channelWindows().createTriggerSelector = [](wxWindow* parent, Channel& channel,
                                                const quor::String& caption, uint8_t effect,
                                                const quor::RCPtr<SetupItem>& page) {
        return new ChannelEventPropertyEditor(parent, channel, caption, EventEffectCode(effect), page);
    };
    channelWindows().addLogicChannel = [](wxWindow* parent, Setup& setup) {
        // Stays null unless the dialog returns a channel, so callers must expect null.
        UnifiedChannel* added = nullptr;
        runGuarded(parent, [&] { added = AddChannelDialog::run(parent, setup, ChannelKind::Logic); });
        return added;
    };
    setPageTriggerEditor(PageTriggers::OnChange, [](wxWindow* parent, Setup& setup) {
        return new OnChangeTriggerEditor(parent, setup);
    });
}
