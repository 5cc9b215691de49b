/*
 * Applies the filter types to the input chain of a gauge or channel and reads the result back from
 * the stored items. A filter is first added to a chain, then given a type together with a set of
 * parameters, and the parameters are read again from the same item. The tests also cover the short
 * text shown for a chain and the refusal of settings that would close a circle. Several of them
 * choose a type by its index and so depend on the order of the type list.
 */
#include "setup/channels/channel_filter.h"

#include <gtest/gtest.h>

#include "setup/channels/unified_channel_model.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"

using ChannelFilter::Params;

namespace {

class ChannelFilters : public testing::Test, protected OpenSetup {
  protected:
    ChannelFilters() : OpenSetup(DISPLAY_HKVX4) {}
    static void SetUpTestSuite() {
        // A static local is initialized once per process, so the channels are not plugged in again
        // if the suite is set up repeatedly.
        static const bool isPluggedIn = (plugInChannels(), true);
        (void)isPluggedIn;
    }

    quor::RCPtr<SetupItem> addFilter(const InputModifierChain& chain) {
        const SetupUndoScope scope(*setup, "Add");
        // Adding a filter needs a chain that is not const, hence the copy. The filter still shows
        // in the caller's chain, because both refer to the same item and input.
        InputModifierChain own = chain;
        return own.addFilter();
    }

    // Must stay above the chain, which is initialized from it.
    const quor::RCPtr<SetupItem> gauge = info->appendItem(TID_GAUGE);
    const InputModifierChain chain{gauge, RID_INPUT};
};

} // namespace

TEST_F(ChannelFilters, KeepTheirSettingsUnderOneUndoStep) {
    const auto filter = addFilter(chain);
    ASSERT_TRUE(filter);
    for (const ChannelFilter::Type& type : ChannelFilter::types()) {
        // Types that this display lacks are passed over, since applying them is not expected to
        // work here.
        if (!setup->getDisplayType().supportsSensor(type.tid)) continue;
        // Read anew in each round, from the filter as the previous type left it.
        Params params(filter);
        params.limit.maximum.assign(42);
        params.rolling.rollingPeriod.assign(9000);
        params.timeout.timeout.assign(500);
        const unsigned before = history.position();
        ChannelFilter::apply(type, params);
        EXPECT_EQ(history.position(), before + 1) << type.englishName;
        // Compares addresses, so the type found must be the very entry of the list.
        EXPECT_EQ(ChannelFilter::typeOf(filter), &type) << type.englishName;
        const Params stored(filter);
        if (type.tid == TID_LIMIT_FILTER) {
            EXPECT_EQ(stored.limit.maximum.value(), 42);
        }
        if (type.tid == TID_TIME_FILTER_SSR) {
            // The period is limited when it is stored: 9000 goes in and 5000 comes out.
            EXPECT_EQ(stored.rolling.rollingPeriod.value(), 5000);
        }
        if (type.tid == TID_TIMEOUT_SSR) {
            EXPECT_EQ(ChannelFilter::describe(filter), "Timeout: 500ms => 0");
        }
    }
}

TEST_F(ChannelFilters, RollOverATimeFromTheStart) {
    const auto filter = addFilter(chain);
    // No period is assigned here, so the 100 checked below is what a new rolling filter starts
    // with.
    ChannelFilter::apply(ChannelFilter::types()[7], Params(filter));
    EXPECT_EQ(filter->getReference(RID_SENSOR)->getInteger(VID_ROLLING_PERIOD), 100);
}

TEST_F(ChannelFilters, ChainsAreToldInAFewWords) {
    EXPECT_EQ(ChannelFilter::summarize(chain).text, "");
    const auto filter = addFilter(chain);
    ChannelFilter::apply(ChannelFilter::types()[2], Params(filter));
    EXPECT_EQ(ChannelFilter::summarize(chain).text, "Average Since Reset");
    // With a second filter the text no longer names a type, even though the first filter still has
    // one.
    addFilter(chain);
    EXPECT_EQ(ChannelFilter::summarize(chain).text, "Multiple Filters");
}

TEST_F(ChannelFilters, RefuseAResetSourceThatReadsThem) {
    const SetupUndoScope scope(*setup, "Add");
    const auto reader = addChannel(*setup, ChannelKind::Scalar, "Peak");
    const InputModifierChain input{reader, RID_INPUT};
    const auto filter = addFilter(input);
    const ChannelFilter::Type& rolling = ChannelFilter::types()[7];
    ChannelFilter::apply(rolling, Params(filter));
    Params params(filter);
    // The reader gets its value through this filter. If it also reset the filter, it would depend
    // on itself.
    params.resetSource = reader;
    EXPECT_THROW(ChannelFilter::apply(input, ChannelFilter::types()[1], params), quor::Exception);
    // The refusal must leave nothing half done: the filter keeps its rolling type and gets no
    // reset source.
    EXPECT_EQ(ChannelFilter::typeOf(input.filters().at(0)), &rolling);
    EXPECT_FALSE(input.filters()[0]->getReference(RID_RESET_SOURCE));
}
