#include "graphics/bitmaps/graphic_selector_panel.h"

#include <algorithm>

#include "graphics/bitmaps/graphic_selector_editor.h"
#include "setup/pickers/channel_list_panel.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"

GraphicSelectorPanel::GraphicSelectorPanel(wxWindow* parent) : AppPanel(parent, "GraphicSelectorPanel") {
    auto* const mainSplitter = new qwx::Splitter(this);
    channelList =
        new ChannelListPanel(mainSplitter, ChannelFlag::BitmapSelector, ChannelKind::BitmapSelector);
    channelList->hideShowPredefined();
    auto* const editorSplitter = new qwx::Splitter(mainSplitter);
    editor = new GraphicSelectorEditor(editorSplitter);
    editorSplitter->split(editor, new qwx::Panel(editorSplitter), qwx::SplitDirection::SideBySide);
    constexpr int usualWidth = 640;
    editorSplitter->panes().setPaneSizes(usualWidth, -1);
    mainSplitter->split(channelList, editorSplitter, qwx::SplitDirection::SideBySide);
    mainSplitter->panes().setPaneSizes(200, -1);
    SetSizer(
        qwx::SizerChain::vertical().add(mainSplitter, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());

    channelList->selectionChanged.connect(this, &GraphicSelectorPanel::showSelection);
    settings.append(mainSplitter->stateSetting("GraphicSelectorPanel/splitter/main"));
    settings.append(editorSplitter->stateSetting("GraphicSelectorPanel/splitter/editor"));
    settings.loadFromApp();
    // If the user hasn't changed the width, it grows with the text size.
    if (editorSplitter->panes().firstSize() == usualWidth)
        editorSplitter->panes().setPaneSizes(std::max(usualWidth, editor->wantedWidth()), -1);
}

GraphicSelectorPanel::~GraphicSelectorPanel() {
    settings.saveToApp();
    channelList->selectionChanged.disconnect(this);
}

void GraphicSelectorPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    editor->setSetup(newSetup);
    channelList->setSetup(newSetup);
    AppPanel::setSetup(newSetup);
    showSelection();
}

bool GraphicSelectorPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    const auto* const item = dynamic_cast<const SetupItem*>(node.get());
    return item && channelList->showItem(*item);
}

void GraphicSelectorPanel::showSelection() {
    if (channelList->selectedChannels().size() > 1)
        editor->showMultiple();
    else
        editor->setChannel(channelList->selectedChannel());
}
