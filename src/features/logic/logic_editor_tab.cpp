/*
 * Joins a channel list to a LogicEditor, which gets the selected channel and does the copying and
 * pasting.
 */
#include "features/logic/logic_editor_tab.h"

#include "features/logic/logic_editor.h"
#include "setup/channels/unified_channel.h"
#include "widgets/layout/scrolled_form.h"

LogicEditorTab::LogicEditorTab(wxWindow* parent, const Description& description)
    : ChannelListTab(parent, description), editor(new LogicEditor(editorArea)) {
    setEditor(editor);
}

void LogicEditorTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The editor comes first, so that it drops a channel of the former setup before the list
    // changes.
    editor->setSetup(newSetup);
    ChannelListTab::setSetup(newSetup);
}

void LogicEditorTab::showSelection() {
    editor->setChannel(channelList->selectedChannel());
}

bool LogicEditorTab::copySensor() {
    editor->copySensor();
    return true;
}

bool LogicEditorTab::pasteSensor() {
    editor->pasteSensor();
    return true;
}
