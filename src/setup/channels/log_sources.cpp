/*
 * Walks from a channel back through its inputs to the items that are measured or received, and
 * derives from them whether and how fast the channel is logged. findLogSources does the walk,
 * logRateOf reduces its result to one rate, and keepLogged compares the state before and after a
 * change of inputs.
 */
#include "setup/channels/log_sources.h"

#include <algorithm>
#include <unordered_set>

#include "setup/channels/channel_flags.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/store/ids.h"

using Item = quor::RCPtr<SetupItem>;

namespace {

bool isFilterStage(const SetupItem& item) {
    return InputModifierChain::isModifier(item) &&
           InputModifierChain::kindOf(item) == InputModifierChain::Kind::Filter;
}

/// Returns the inputs from which a reader of the log can compute the channel.
std::vector<Item> loggedInputsOf(const SetupItem& channel) {
    const Item sensor = channel.getReference(RID_SENSOR);
    const uint16_t tid = sensor ? sensor->getTid() : 0;
    const bool hasOneInput = tid == TID_SCALAR || tid == TID_FUNCTION || tid == TID_BIT_STRING ||
                             tid == TID_BITMASK || isFilterStage(channel);
    const uint16_t last = tid == TID_MATHS ? RID_LAST_INPUT : hasOneInput ? RID_INPUT : 0;
    std::vector<Item> inputs;
    // Stops at the first reference that isn't set, so inputs after a gap aren't found.
    for (uint16_t number = RID_INPUT; number <= last && channel.getReference(number); ++number)
        inputs.push_back(channel.getReference(number));
    return inputs;
}

} // namespace

bool canBeLogged(const SetupItem& source) {
    constexpr uint16_t lastLoggedInput = 255;
    // An index of 255 passes and 256 doesn't. A missing index reads as 0xFFFF and fails too.
    return source.getTid() != TID_A2D || source.hasValue(VID_LOG_INDEX) ||
           source.getValueOr<uint16_t>(VID_IDNUM, 0xFFFF) <= lastLoggedInput;
}

LogSources findLogSources(const Item& channel) {
    LogSources found;
    std::vector<Item> met{channel};
    std::unordered_set<Item> known{channel};
    // The list grows during the loop, hence the index instead of iterators. Each item enters it
    // once, so the walk also ends if channels form a loop.
    for (size_t next = 0; next < met.size(); ++next) {
        const Item item = met[next];
        if (isInputSourceTid(item->getTid())) {
            found.items.push_back(item);
            found.isComplete &= canBeLogged(*item);
            continue;
        }
        const std::vector<Item> inputs = loggedInputsOf(*item);
        // One branch that ends in neither a source nor further inputs makes the whole result
        // incomplete.
        found.isComplete &= !inputs.empty();
        for (const Item& input : inputs)
            if (known.insert(input).second) met.push_back(input);
    }
    found.isComplete &= !found.items.empty(); // empty if the channels form a loop
    return found;
}

uint8_t logRateOf(const Item& channel) {
    const LogSources sources = findLogSources(channel);
    if (!sources.isComplete) return notLoggedRate;
    uint8_t slowest = 0;
    // Sources with the codes 2 and 5 give 5. One source without a rate gives notLoggedRate, as
    // that is the greatest code.
    for (const Item& source : sources.items)
        slowest = std::max(slowest, source->getValueOr<uint8_t>(VID_ABS_RATE, notLoggedRate));
    return slowest;
}

void keepLogged(const Item& channel, const std::function<void()>& changeInputs) {
    // Must be read before the change, because the old sources may be out of reach afterwards.
    const uint8_t rate = logRateOf(channel);
    changeInputs();
    if (rate == notLoggedRate) return;
    const LogSources sources = findLogSources(channel);
    // Sources that already have a rate keep it, even if it differs from the old one.
    for (const Item& source : sources.items)
        if (sources.isComplete && !source->hasValue(VID_ABS_RATE))
            source->insertValueT<uint8_t>(VID_ABS_RATE, rate);
}
