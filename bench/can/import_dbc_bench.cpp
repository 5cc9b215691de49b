/*
 * A generated DBC text is either parsed again and again, or parsed once and used for edits of a
 * setup. For the edits, a helper class keeps the parsed model and a new setup, and each benchmark
 * brings the port into the state it needs before the measured edit: empty, filled, read by other
 * channels, or cleared.
 */
#include <benchmark/benchmark.h>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/receive/can_port_setup.h"
#include "can/receive/received_channels.h"
#include "measured_edit.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"

namespace {

/// Returns a DBC text with eight signals in each message: a multiplexor, which has the same name in all
/// messages, a text, and scaled numbers.
std::string dbcWithSignals(int64_t count) {
    // Attributes and value names are gathered apart from the messages, because in a DBC file they
    // come after all messages.
    std::string messages, others = "BA_DEF_ BO_ \"GenMsgCycleTime\" INT 0 0;\n";
    for (int64_t number = 0; number < count; ++number) {
        // The top bit marks an extended ID in DBC files. Signal 9 is thus in message 2147483649,
        // which stands for ID 1.
        const std::string id = std::to_string(0x80000000 + number / 8), name = "S" + std::to_string(number);
        if (number % 8 == 0) {
            messages += "BO_ " + id + " M" + id + ": 8 ECU\n SG_ Page M : 0|8@1+ (1,0) [0|0] \"\" X\n";
            others += "BA_ \"GenMsgCycleTime\" BO_ " + id + " 20;\n";
            continue;
        }
        // Signal 11 starts at bit 24, as 11 % 8 * 8 is 24. The line belongs to the message opened
        // last, so the multiplexor must come first. With 100 signals, the thirteenth message has
        // only four.
        messages +=
            " SG_ " + name + " m1 : " + std::to_string(number % 8 * 8) + "|8@1+ (0.5,1) [0|0] \"kPa\" X\n";
        if (number % 8 == 1) others += "VAL_ " + id + " " + name + " 0 \"Off\" 1 \"On\";\n";
    }
    return messages + others;
}

void readDbc(benchmark::State& state) {
    const std::string text = dbcWithSignals(state.range(0));
    for (auto _ : state) ImportDbcModel().loadText(text, "bench");
    state.SetComplexityN(state.range(0));
}

/// A new setup, and the signals for its first port.
class ImportedDbc {
  public:
    explicit ImportedDbc(const benchmark::State& state) {
        model.loadText(dbcWithSignals(state.range(0)), "bench");
    }

    // Leaves the model unchanged, so one parsed text serves repeated imports.
    void import(ImportDbcMode mode = ImportDbcMode::Import) const {
        ImportDbc(model, 0, mode, UserTask(nullptr, "Import", setup)).run();
    }
    void clear() const {
        const SetupUndoScope step(*setup, "Clear");
        clearReceivedSignals(*setup, 0);
    }

    /// Gives each received channel a reader.
    void readAll() const {
        const SetupUndoScope step(*setup, "Read");
        for (const CanSetupSignal& each : CanPortSetup(*setup, 0).signals())
            addChannel(*setup, ChannelKind::Scalar, "Reader of " + each.name())
                ->setReference(RID_INPUT, each.channelItem());
    }

    // Initialised before the model below, so the channels are plugged in before either is used.
    const std::shared_ptr<Setup> setup = createSetup();

  private:
    static std::shared_ptr<Setup> createSetup() {
        plugInPredefinedChannels();
        plugInChannels();
        return Setup::createNew(DISPLAY_JW6);
    }

    ImportDbcModel model;
};

void importDbc(benchmark::State& state) {
    const ImportedDbc dbc(state);
    measureEdit(state, *dbc.setup, [&] { dbc.import(); });
}

void replaceDbc(benchmark::State& state) {
    const ImportedDbc dbc(state);
    // Fills the port first, so that the measured import has signals to replace.
    dbc.import(ImportDbcMode::Replace);
    measureEdit(state, *dbc.setup, [&] { dbc.import(ImportDbcMode::Replace); });
}

void clearPort(benchmark::State& state) {
    const ImportedDbc dbc(state);
    dbc.import();
    // With readers, clearing also meets references to the channels it removes.
    dbc.readAll();
    measureEdit(state, *dbc.setup, [&] { dbc.clear(); });
}

void importIntoClearedPort(benchmark::State& state) {
    const ImportedDbc dbc(state);
    dbc.import();
    dbc.readAll();
    // The readers stay behind without their signals, which sets this import apart from one into a
    // new setup.
    dbc.clear();
    measureEdit(state, *dbc.setup, [&] { dbc.import(); });
}

void bySignalCount(benchmark::internal::Benchmark* each) {
    each->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMillisecond)->Complexity();
}

} // namespace

BENCHMARK(readDbc)->Apply(bySignalCount);
BENCHMARK(importDbc)->Apply(bySignalCount);
BENCHMARK(replaceDbc)->Apply(bySignalCount);
BENCHMARK(clearPort)->Apply(bySignalCount);
BENCHMARK(importIntoClearedPort)->Apply(bySignalCount);
