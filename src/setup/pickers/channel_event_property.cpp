/*
 * Opens the trigger selector for a channel property through a creator function that is looked up
 * at run time.
 */
#include "setup/pickers/channel_event_property.h"

#include "setup/pickers/channel_windows.h"

wxWindow* ChannelEventPolicy::createEditor(quor::TypedProperty<Value>& property,
                                           const quor::PropertyEditorContext& context, long) const {
    const auto& create = channelWindows().createTriggerSelector;
    const Value channel = property.getValue();
    // The creator may be unset, so it is checked before the channel.
    if (!create || !channel || !property.hasCommonValue()) return nullptr;
    return create(context.parent, *channel, property.getLabel(), triggerOption, page);
}

// The header declares this instantiation `extern`, so the code is generated here.
template class quor::Property2<ChannelEventPolicy::Value, ChannelEventPolicy>;
