#include "gauges/input_name.h"

#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"

quor::String inputDisplayName(const quor::RCPtr<SetupItem>& owner, uint16_t reference) {
    if (!owner) return {};
    // Undo tells of references before their channels are made again, and of a new name before they know it.
    if (const quor::RCPtr<SetupItem> source = InputModifierChain(owner, reference).source())
        return channelDisplayName(*source);
    return withoutProgramEndings(findLostChannel(*owner, reference).value_or(LostChannel()).name);
}
