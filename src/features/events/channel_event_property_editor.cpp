/*
 * Hosts a trigger selector for one effect on one channel, and sets its target again each time the
 * watcher tells a change.
 */
#include "features/events/channel_event_property_editor.h"

#include <wx/sizer.h>

#include "setup/channels/channel.h"

ChannelEventPropertyEditor::ChannelEventPropertyEditor(wxWindow* parent, Channel& channel,
                                                       const quor::String& caption, EventEffectCode effect,
                                                       const quor::RCPtr<SetupItem>& page)
    : Panel(parent), target(&channel) {
    SetSizer(selector.create(this, effect, nullptr, caption));
    selector.setPage(page);
    selector.setTarget(&channel);
    watcher.watch(&channel.getSetup());
    watcher.changed.connect(this, [this] {
        selector.setTarget(target.get());
        // The selector may need another size now, so the cached size is dropped before the parent
        // reads it for its layout.
        InvalidateBestSize();
        GetParent()->Layout();
        Layout();
    });
}
