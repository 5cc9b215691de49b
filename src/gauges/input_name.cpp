#include "gauges/input_name.h"

#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"

quor::String inputDisplayName(const quor::RCPtr<SetupItem>& owner, uint16_t reference) {
    if (!owner) return {};
    // This reads the items, since the channels may not be up to date during an undo.
    if (const quor::RCPtr<SetupItem> source = InputModifierChain(owner, reference).source())
        return channelDisplayName(*source);
    return withoutProgramEndings(findLostChannel(*owner, reference).value_or(LostChannel()).name);
}
