/*
 * Makes one scalar channel to audit and a given number of others that depend on it, then times
 * gathering the audit's data together with laying it out. A flag from BENCHMARK_CAPTURE chooses
 * how the others are connected.
 */
#include <benchmark/benchmark.h>

#include "features/channels/editor/channel_audit_layout.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

// Measures audits of a channel that different numbers of others read, directly or in a chain.

namespace {

void layOutAudit(benchmark::State& state, bool isChain) {
    plugInChannels();
    const auto setup = Setup::createNew(DISPLAY_JW24);
    auto& channels = setup->part<UnifiedChannelModel>();
    UnifiedChannel* const audited = channels.createChannel(ChannelKind::Scalar);
    UnifiedChannel* source = audited;
    for (int count = 0; count < state.range(0); ++count) {
        UnifiedChannel* const user = channels.createChannel(ChannelKind::Scalar);
        channels.setPrimarySource(*user, source);
        // In a chain, each new channel becomes the source of the next. Otherwise the source stays
        // the audited channel.
        if (isChain) source = user;
    }
    for (auto _ : state) benchmark::DoNotOptimize(ChannelAuditLayout(ChannelAuditData(*audited, true)));
    state.SetComplexityN(state.range(0));
}

BENCHMARK_CAPTURE(layOutAudit, sideBySide, false)->RangeMultiplier(10)->Range(10, 1000)->Complexity();
BENCHMARK_CAPTURE(layOutAudit, inAChain, true)->RangeMultiplier(10)->Range(10, 1000)->Complexity();

} // namespace
