#pragma once

#include <functional>

#include <benchmark/benchmark.h>

#include "setup/model/setup.h"

/// Measures an edit, which is taken back each time.
inline void measureEdit(benchmark::State& state, Setup& setup, const std::function<void()>& edit) {
    quor::CommandHistory& history = setup.keepHistory();
    for (auto _ : state) {
        edit();
        state.PauseTiming();
        history.undo();
        state.ResumeTiming();
    }
    state.SetComplexityN(state.range(0));
}
