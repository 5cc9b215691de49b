/*
 * Lays out a filter list in resizable panes and gives it the modifier chain of the current
 * channel's item whenever that item changes.
 */
#include "features/channels/editor/channel_editor_page_filter.h"

#include "setup/channels/input_modifier_chain.h"
#include "setup/pickers/channel_filter_list_panel.h"
#include "widgets/graphics/text_scale.h"

ChannelEditorPageFilter::ChannelEditorPageFilter(wxWindow* parent)
    : ChannelEditorPage(parent), filters(controls.make<ChannelFilterListPanel>("filterListPanel")) {
    wxSizer* const column = controls.sized("splitter_y", controls.paneOf(filters),
                                           qwx::SplitDirection::Stacked, qwx::lengthForTexts(320));
    wxSizer* const panes =
        controls.sized("splitter_x", column, qwx::SplitDirection::SideBySide, qwx::lengthForTexts(720));
    controls.setContent(
        qwx::SizerChain::vertical().add(controls.divider("box"), 0, wxEXPAND).add(panes, 1, wxEXPAND));
}

void ChannelEditorPageFilter::refresh() {
    // Refreshes for the same item stop here, so the list keeps its present chain. Changing from an
    // item to none passes on and sets an empty chain.
    if (owner == channelItem()) return;
    owner = channelItem();
    filters->setChain(owner ? InputModifierChain(owner, RID_INPUT) : InputModifierChain());
}
