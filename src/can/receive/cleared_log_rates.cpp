/*
 * Remembers the log rates of a port's channels in a part attached to the setup, keyed by channel
 * name, so that they outlive the channels themselves.
 */
#include "can/receive/cleared_log_rates.h"

#include <unordered_map>

#include "can/receive/can_port_setup.h"
#include "setup/model/setup.h"

using quor::String;

namespace {

struct ClearedLogRates {
    std::unordered_map<String, std::optional<uint8_t>> ofChannels;
};

} // namespace

void keepLogRates(const CanPortSetup& port) {
    for (const CanSetupSignal& signal : port.signals()) {
        Setup& setup = signal.sourceItem()->getSetup();
        const std::shared_ptr<ClearedLogRates> known = setup.findPart<ClearedLogRates>();
        // The first signal attaches the part; later ones find it.
        ClearedLogRates& rates = known ? *known : setup.attach(std::make_shared<ClearedLogRates>());
        // A channel without a rate is stored too, and so replaces a rate kept earlier under the
        // same name.
        rates.ofChannels[signal.name()] = signal.sourceItem()->getValueTP<uint8_t>(VID_ABS_RATE);
    }
}

std::optional<uint8_t> keptLogRate(const Setup& setup, const String& channel) {
    const std::shared_ptr<ClearedLogRates> rates = setup.findPart<ClearedLogRates>();
    if (!rates) return {};
    const auto found = rates->ofChannels.find(channel);
    return found == rates->ofChannels.end() ? std::nullopt : found->second;
}
