/*
 * Times LEDProgramBuilder on generated rules, both for edited and for unchanged ones.
 * setupWithLedRules makes the rules, and buildLedProgram runs the builder in an undo scope of its
 * own. For edited rules, measureEdit receives the build as a function and runs the measurement.
 * For unchanged ones, the loop is here and follows a build that isn't timed.
 */
#include <benchmark/benchmark.h>

#include "features/leds/led_program_builder.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "measured_edit.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/new_channels.h"
#include "setup/predefined/predefined_channel_builder.h"

// Compiles LED rules with one term and ten LEDs each. Every other rule has a pattern.

namespace {

std::shared_ptr<Setup> setupWithLedRules(int64_t count, LEDPatternMode mode = LEDPatternMode::Interpolate) {
    plugInPredefinedChannels();
    plugInChannels();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW6);
    const SetupUndoScope scope(*setup, "Rules");
    const auto channel = addChannel(*setup, ChannelKind::Scalar, "RPM");
    const auto group = setup->getInfoItem()->itemAt(TID_LED_GROUP, 0);
    for (int64_t number = 0; number < count; ++number) {
        // Relies on addLedRule to give the new rule a first condition.
        const auto condition = addLedRule(*group, quor::toString(number))->itemAt(TID_CONDITION, 0);
        LEDRuleLogicModel(condition).setTermChannel(0, channel);
        // Rules 1, 3, 5 and so on get the mode, the others None. The reference below is set for
        // both kinds.
        condition->insertValueT<LEDPatternMode>(VID_INTERPOLATE, number % 2 ? mode : LEDPatternMode::None);
        condition->setReference(ledPatternReference, channel);
        for (uint16_t led = 0; led < 10; ++led) {
            const auto state = condition->appendItem(TID_STATE);
            state->insertValueT<uint16_t>(VID_IDNUM, led);
            // LEDs 0 to 3 get colour 1, LEDs 4 to 7 colour 2, and the last two colour 3.
            state->insertValueT<uint16_t>(VID_FILL_COLOUR, 1 + led / 4);
        }
    }
    return setup;
}

void buildLedProgram(Setup& setup) {
    // Closes when the function returns, so its end is timed along with the build.
    const SetupUndoScope scope(setup, "Build");
    benchmark::DoNotOptimize(LEDProgramBuilder(setup).build());
}

void compileNewLedRules(benchmark::State& state, LEDPatternMode mode) {
    const std::shared_ptr<Setup> setup = setupWithLedRules(state.range(0), mode);
    measureEdit(state, *setup, [&] { buildLedProgram(*setup); });
}

void compileUnchangedLedRules(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = setupWithLedRules(state.range(0));
    // Whatever the builder can reuse from an earlier build is in place before the loop starts.
    buildLedProgram(*setup);
    for (auto _ : state) buildLedProgram(*setup);
    state.SetComplexityN(state.range(0));
}

// The second argument becomes part of the reported name, as in compileNewLedRules/bits/10, and
// keeps the two modes apart.
BENCHMARK_CAPTURE(compileNewLedRules, bits, LEDPatternMode::BitPattern)
    ->RangeMultiplier(10)
    ->Range(10, 1000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();
BENCHMARK_CAPTURE(compileNewLedRules, ranges, LEDPatternMode::Interpolate)
    ->RangeMultiplier(10)
    ->Range(10, 1000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();
BENCHMARK(compileUnchangedLedRules)
    ->RangeMultiplier(10)
    ->Range(10, 1000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
