#include <benchmark/benchmark.h>

#include <memory>
#include <stdexcept>
#include <string>

#include "store/session.h"

// Measures following a reference, and finding all references to an item, among few and many items. A name
// changes before each, so that nothing is answered from memory. For comparison, `search` uses no index.

namespace {

constexpr uint16_t TID_CHANNEL = 107, TID_PAGE = 300, VID_NAME = 1002;
constexpr int perPage = 1000;

/// Pages of a thousand channels, and an item that refers to the last one.
struct Setup {
    explicit Setup(int64_t channels) {
        for (int64_t page = 0; page < channels / perPage; ++page) {
            VM5_ItemHandle item = append(session.root(), TID_PAGE);
            VM5_appendItems(item, TID_CHANNEL, perPage);
            for (int at = 0; at < perPage; ++at) {
                last = VM5_getItem(item, TID_CHANNEL, at);
                VM5_setUtf8(last, VID_NAME, ("Channel " + std::to_string(page * perPage + at)).c_str());
            }
        }
        renamed = append(session.root(), TID_CHANNEL);
        referrer = append(session.root(), TID_CHANNEL);
        VM5_createReference(referrer, 1, VID_NAME, last);
        if (VM5_getReference(referrer, 1) != last) throw std::runtime_error("the reference leads elsewhere");
    }

    void rename() { VM5_setUtf8(renamed, VID_NAME, ++names % 2 ? "one" : "other"); }

    TestSession session;
    VM5_ItemHandle last = nullptr, renamed, referrer;
    int names = 0;
};

void followReference(benchmark::State& state) {
    Setup setup(state.range(0));
    for (auto _ : state) {
        setup.rename();
        benchmark::DoNotOptimize(VM5_getReference(setup.referrer, 1));
    }
}

void findReferences(benchmark::State& state) {
    Setup setup(state.range(0));
    for (auto _ : state) {
        setup.rename();
        benchmark::DoNotOptimize(VM5_findAllReferences(setup.last, nullptr, nullptr, nullptr));
    }
}

void search(benchmark::State& state) {
    Setup setup(state.range(0));
    const std::string name = "Channel " + std::to_string(state.range(0) - 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(VM5_findUtf8(setup.session.root(), TID_CHANNEL, VID_NAME, name.c_str()));
}

// Renaming an item must take no longer if many others have the same name.
void renameOneOfManyEquals(benchmark::State& state) {
    TestSession session;
    VM5_appendItems(session.root(), TID_CHANNEL, static_cast<uint32_t>(state.range(0)));
    for (int at = 0; at < state.range(0); ++at)
        VM5_setUtf8(VM5_getItem(session.root(), TID_CHANNEL, at), VID_NAME, "equal");
    VM5_containsUtf8ForVid(session, VID_NAME, "equal");
    VM5_ItemHandle item = VM5_getItem(session.root(), TID_CHANNEL, state.range(0) / 2);
    for (auto _ : state) {
        VM5_setUtf8(item, VID_NAME, "different");
        VM5_setUtf8(item, VID_NAME, "equal");
    }
}

BENCHMARK(followReference)->Arg(1'000)->Arg(100'000);
BENCHMARK(findReferences)->Arg(1'000)->Arg(100'000);
BENCHMARK(search)->Arg(1'000)->Arg(100'000);
BENCHMARK(renameOneOfManyEquals)->Arg(1)->Arg(60'000);

} // namespace
