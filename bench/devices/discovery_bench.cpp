// Measures how answers to the discovery are listed: all different ones, and repeated ones of eight displays.

#include <benchmark/benchmark.h>

#include <cstring>

#include "devices/links/presence_list.h"

namespace {

constexpr int64_t answers = 100'000;

quor::EthernetPresenceInfo answerOf(uint32_t serialNumber) {
    quor::EthernetPresenceInfo answer{.address = "192.168.0.7", .port = quor::discoveryPort};
    std::memcpy(answer.reply.data() + 64, &serialNumber, sizeof serialNumber);
    return answer;
}

void learn(benchmark::State& state, uint32_t displays) {
    for ([[maybe_unused]] const auto round : state) {
        PresenceList list;
        for (uint32_t count = 0; count < answers; ++count) list.add(answerOf(count % displays));
    }
    state.SetItemsProcessed(state.iterations() * answers);
}

BENCHMARK_CAPTURE(learn, ofAStranger, UINT32_MAX)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(learn, ofEightDisplays, 8)->Unit(benchmark::kMillisecond);

} // namespace
