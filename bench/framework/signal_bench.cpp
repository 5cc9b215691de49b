/*
 * Connects one receiver to a signal many times, then times single emissions, so the result shows
 * the cost per connected slot. The receiver's sum is read after the loop, which keeps the
 * additions from being optimised away.
 */
#include "framework/base/signal.h"

#include <memory>

#include <benchmark/benchmark.h>
#include <boost/signals2.hpp>

// Compares the program's signals with Boost.Signals2. Both leave out receivers that have been destroyed.

namespace {

class Receiver : public quor::GuardedObject {
  public:
    void add(int value) { sum += value; }
    int sum = 0;
};

void emitSignal(benchmark::State& state) {
    const quor::Signal<int> signal;
    Receiver receiver;
    for (int slot = 0; slot < state.range(0); ++slot) signal.connect(&receiver, &Receiver::add);
    for (auto _ : state) signal.emit(1);
    benchmark::DoNotOptimize(receiver.sum);
}

void emitBoostSignal(benchmark::State& state) {
    using Signal = boost::signals2::signal<void(int)>;
    Signal signal;
    const auto receiver = std::make_shared<Receiver>();
    for (int slot = 0; slot < state.range(0); ++slot) {
        // The slot binds a plain pointer, and track_foreign watches the shared_ptr weakly. Binding
        // the shared_ptr itself would keep the receiver alive as long as the connection.
        signal.connect(Signal::slot_type(&Receiver::add, receiver.get(), boost::placeholders::_1)
                           .track_foreign(receiver));
    }
    for (auto _ : state) signal(1);
    benchmark::DoNotOptimize(receiver->sum);
}

BENCHMARK(emitSignal)->Arg(10)->Arg(100)->Arg(1000);
BENCHMARK(emitBoostSignal)->Arg(10)->Arg(100)->Arg(1000);

} // namespace
