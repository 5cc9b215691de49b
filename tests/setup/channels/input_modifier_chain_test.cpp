/*
 * Checks the chain of stages that lies between the input of a gauge and the channel it shows. The
 * chain is held together by references: the gauge refers to the head, each stage to the one before
 * it, and the first stage to the source. stages() lists them from the source towards the gauge.
 * The tests add, remove, swap, copy and clear stages, and look at what becomes of the neighbours.
 * Many of them let a second gauge refer to the same stages, since an edit for one gauge mustn't
 * change what another shows.
 */
#include "setup/channels/input_modifier_chain.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/model/setup_pages.h"
#include "setup/store/reference_labels.h"

using quor::RCPtr;
using testing::ElementsAre;
using testing::IsEmpty;
using Kind = InputModifierChain::Kind;
using Stage = InputModifierChain::Stage;

namespace {

class InputModifierChainTest : public testing::Test, protected ChannelSetup {
  protected:
    InputModifierChainTest() {
        // This gradient belongs to the setup and not to a chain. A later test counts on it being
        // the only one.
        info->appendItem(TID_COLOUR_GRADIENT)->setUtf8(VID_NAME, "Gradient");
        chain.setSource(oil);
    }

    // Appends a new page on each call, even if the number is already in use.
    RCPtr<SetupItem> addGauge(uint16_t pageNumber, const char* name) {
        const RCPtr<SetupItem> page = info->appendItem(TID_SCREEN_PAGES);
        page->setInteger(VID_IDNUM, pageNumber);
        const RCPtr<SetupItem> gauge = page->appendItem(TID_GAUGE);
        gauge->setUtf8(VID_NAME, name);
        return gauge;
    }

    // The order of these members matters. The scope opens before the channel and the gauge are
    // made and closes after everything else is gone, so the whole test runs inside it. The chain
    // comes last because it is built on the gauge.
    const SetupUndoScope scope{*setup, "Test"};
    const RCPtr<SetupItem> oil = addChannel(*setup, ChannelKind::Scalar, "Oil");
    const RCPtr<SetupItem> gauge = addGauge(1, "Tacho");
    InputModifierChain chain{gauge, RID_INPUT};
};

} // namespace

TEST_F(InputModifierChainTest, StagesStandInTheOrderOfTheirKinds) {
    // The stages are made out of order on purpose: the gradient comes first but has to end up next
    // to the gauge, and the conversion comes last but has to end up next to the source.
    const Stage gradient = chain.addStage(ChannelKind::ColourGradient, Kind::Gradient);
    const Stage first = chain.addFilter();
    const Stage second = chain.addFilter();
    const Stage conversion = chain.findOrAddConversionStage();
    EXPECT_THAT(chain.stages(), ElementsAre(conversion, first, second, gradient));
    EXPECT_THAT(chain.filters(), ElementsAre(first, second));
    EXPECT_EQ(chain.conversionStage(), conversion);
    EXPECT_EQ(chain.gradientStage(), gradient);
    EXPECT_EQ(chain.findOrAddConversionStage(), conversion);
    EXPECT_EQ(chain.head(), gradient);
    EXPECT_EQ(chain.source(), oil);
    // The gradient was made before this filter, which therefore carries the number 2.
    EXPECT_EQ(first->getString(VID_NAME), "Tacho:Modifier.2");
    EXPECT_TRUE(first->getBool(VID_HIDDEN, false));
    EXPECT_EQ(conversion->getInteger(VID_NJ_MOD_TYPE), 156u);
}

/// By the label, an import finds who waits for a signal.
TEST_F(InputModifierChainTest, FiltersTakeOverWhatIsAwaited) {
    // The label has to be written while the reference exists. Removing the channel then leaves a
    // reference that has lost its target but still carries the name and the label.
    ReferenceLabels{.lostSignal = "0:#100:Engine.Oil"}.writeTo(gauge->findReferenceItem(RID_INPUT).get());
    oil->remove();
    const auto awaited = [](const RCPtr<SetupItem>& reader) {
        const RCPtr<SetupItem> reference = reader->findReferenceItem(RID_INPUT);
        return reference->getString(VID_NAME) + " " + ReferenceLabels::of(reference.get()).lostSignal;
    };
    // The filter now stands where the gauge used to read, so the label has to move to the filter's
    // input. Removing the filter has to hand it back to the gauge.
    const Stage filter = chain.addFilter();
    EXPECT_EQ(awaited(filter), "Oil 0:#100:Engine.Oil");
    chain.remove(filter);
    EXPECT_EQ(awaited(gauge), "Oil 0:#100:Engine.Oil");
}

TEST_F(InputModifierChainTest, RemovedStagesLeaveNoGap) {
    const Stage first = chain.addFilter();
    const Stage second = chain.addFilter();
    const Stage third = chain.addFilter();
    EXPECT_TRUE(chain.remove(second));
    // A stage that is already gone and the source itself are both refused with false, and the
    // chain stays as it is.
    EXPECT_FALSE(chain.remove(second));
    EXPECT_FALSE(chain.remove(oil));
    EXPECT_THAT(chain.stages(), ElementsAre(first, third));
    EXPECT_TRUE(chain.remove(first));
    // Both stages before the third are gone by now, so it has to read the source directly.
    EXPECT_EQ(third->getReference(RID_INPUT), oil);
    EXPECT_TRUE(chain.remove(third));
    EXPECT_EQ(chain.head(), oil);
    EXPECT_FALSE(third->isValid());
}

TEST_F(InputModifierChainTest, OnlyNeighboursAreExchanged) {
    const Stage first = chain.addFilter();
    const Stage second = chain.addFilter();
    const Stage third = chain.addFilter();
    // The arguments are positions in stages(), counted from the source, and may come in either
    // order.
    chain.swapStages(2, 1);
    EXPECT_THAT(chain.stages(), ElementsAre(first, third, second));
    EXPECT_EQ(chain.source(), oil);
    // Positions 0 and 2 aren't neighbours, and 3 lies past the last stage. Both are errors of the
    // caller, so they throw.
    EXPECT_THROW(chain.swapStages(0, 2), quor::InternalException);
    EXPECT_THROW(chain.swapStages(2, 3), quor::InternalException);
}

TEST_F(InputModifierChainTest, SharedStagesAreCopiedBeforeAnEdit) {
    const Stage first = chain.addFilter();
    const Stage second = chain.addFilter();
    const RCPtr<SetupItem> pasted = addGauge(2, "Bar");
    InputModifierChain other(pasted, RID_INPUT);
    // The second gauge now refers to the head of the first chain, so both chains consist of the
    // same two filters.
    pasted->setReference(RID_INPUT, second);

    // Before the filter is added, the shared stages are copied for this gauge. That makes three
    // stages: two copies and the new one, while the first chain keeps its originals.
    const Stage added = other.addFilter();
    ASSERT_EQ(other.stages().size(), 3u);
    EXPECT_EQ(other.stages()[2], added);
    EXPECT_NE(other.stages()[0], first);
    EXPECT_EQ(other.source(), oil);
    EXPECT_THAT(chain.stages(), ElementsAre(first, second));
    // The copying has already separated the two chains, so there is nothing left to unshare.
    EXPECT_FALSE(chain.unshare());

    // Clearing a chain keeps the stages that others need.
    pasted->setReference(RID_INPUT, second);
    other.clear();
    EXPECT_EQ(other.head(), oil);
    EXPECT_THAT(chain.stages(), ElementsAre(first, second));
}

TEST_F(InputModifierChainTest, WhatStandsOnAllPagesIsNoSecondUser) {
    chain.addFilter();
    // This gauge reads the same stage, but it stands on the page for all screens and so doesn't
    // count as a user that needs a copy.
    addGauge(PAGE_ALL_SCREENS, "Logger")->setReference(RID_INPUT, chain.head());
    EXPECT_FALSE(chain.unshare());
}

TEST_F(InputModifierChainTest, AStageGoesWithTheGaugeThatKeepsItRunning) {
    addGauge(PAGE_ALL_SCREENS, "Logger");
    const Stage filter = chain.addFilter();
    addMonitorChannel(filter, true);
    const RCPtr<SetupItem> monitor = findMonitorGauge(*filter);
    ASSERT_TRUE(monitor);
    // The monitor gauge belongs to the filter, so it mustn't keep the filter alive, and it has to
    // go together with it.
    chain.clear();
    EXPECT_FALSE(filter->isValid());
    EXPECT_FALSE(monitor->isValid());
}

TEST_F(InputModifierChainTest, EntriesOfAGaugeAreUnsharedToo) {
    chain.addFilter();
    const RCPtr<SetupItem> line = gauge->appendItem(TID_GROUP);
    // An entry inside the gauge refers to the same stage as the gauge itself, so the two share it
    // within a single gauge.
    line->setReference(RID_INPUT, chain.head());
    EXPECT_TRUE(InputModifierChain::unshareAll(gauge));
    EXPECT_NE(line->getReference(RID_INPUT), gauge->getReference(RID_INPUT));
    // The first call has separated them, so a second one finds nothing to do and returns false.
    EXPECT_FALSE(InputModifierChain::unshareAll(gauge));
}

TEST_F(InputModifierChainTest, FiltersAreCopiedWithoutTheRest) {
    const Stage old = chain.addFilter();
    const Stage gradient = chain.addStage(ChannelKind::ColourGradient, Kind::Gradient);
    const RCPtr<SetupItem> fuel = addChannel(*setup, ChannelKind::Scalar, "Fuel");
    InputModifierChain other(addGauge(2, "Bar"), RID_INPUT);
    other.setSource(fuel);
    changeSensorType(*other.addFilter(), TID_AVERAGE);
    other.addFilter();
    other.findOrAddConversionStage();

    // One plain filter stands against two, the first of them an average.
    EXPECT_FALSE(chain == other);
    chain.copyFiltersFrom(other);
    // The chains count as equal although their sources differ and only one of them has a gradient:
    // the comparison looks at the filters alone.
    EXPECT_TRUE(chain == other);
    EXPECT_EQ(chain.source(), oil);
    // Two copied filters and the chain's own gradient. The former filter is replaced, and the
    // conversion of the other chain isn't taken along.
    EXPECT_EQ(chain.stages().size(), 3u);
    EXPECT_EQ(chain.head(), gradient);
    EXPECT_FALSE(old->isValid());
    EXPECT_EQ(other.stages().size(), 3u);
    EXPECT_EQ(other.source(), fuel);

    // The settings of a filter count in the comparison, not just its type. The copy can be changed
    // without the other chain following.
    chain.filters()[0]->setInteger(VID_TIME_DELAY_MS, 5);
    EXPECT_FALSE(chain == other);
}

TEST_F(InputModifierChainTest, WithoutAnOwnerThereIsNothing) {
    const InputModifierChain empty;
    EXPECT_THAT(empty.stages(), IsEmpty());
    EXPECT_EQ(empty.displayName(), "");
    EXPECT_THROW(empty.getSetup(), quor::InternalException);
    gauge->remove();
    // Without its gauge the chain has no head. Adding a stage throws, whereas setting a source is
    // tolerated.
    EXPECT_FALSE(chain.head());
    EXPECT_THROW(chain.addFilter(), quor::InternalException);
    EXPECT_NO_THROW(chain.setSource(oil));
}

TEST_F(InputModifierChainTest, SensorsOfTheSetupOutliveTheirStages) {
    const RCPtr<SetupItem> timeout = info->appendItem(TID_TIMEOUT_SSR);
    timeout->setUtf8(VID_NAME, "Timeout Sensor");
    // The filter uses a sensor that belongs to the setup, so clearing the chain may delete the
    // stage but not that sensor.
    changeSensorType(*chain.addFilter(), TID_TIMEOUT_SSR);
    chain.addStage(ChannelKind::ColourGradient, Kind::Gradient);
    chain.clear();
    EXPECT_TRUE(timeout->isValid());
    // The one gradient is the fixture's. The gradient stage has neither left another one behind
    // nor taken this one with it.
    EXPECT_EQ(info->itemCount(TID_COLOUR_GRADIENT), 1u);
}

TEST_F(InputModifierChainTest, CopiedFiltersHaveSettingsOfTheirOwn) {
    const Stage original = chain.addFilter();
    // Three ways to get the same filter: copied by the chain, shared by referring to the original
    // stage, and inserted as a duplicate of its item.
    InputModifierChain copied{addGauge(1, "Copied"), RID_INPUT};
    copied.copyFiltersFrom(chain);
    InputModifierChain pasted{addGauge(1, "Pasted"), RID_INPUT};
    pasted.getOwner()->setReference(RID_INPUT, original);
    InputModifierChain older{addGauge(1, "Of an older file"), RID_INPUT};
    older.insertChannel(original->duplicate("Twin"));

    const auto rateOf = [](const InputModifierChain& each) {
        return ChannelFilter::Params(each.filters().at(0)).rateReject.rate.value();
    };
    const auto before = rateOf(chain);
    for (const InputModifierChain& other : {copied, pasted, older}) {
        // The parameters are read anew from each chain, then changed and written back. For the
        // shared stage this only works if it is separated from the original first, or the rate of
        // the first chain would change as well.
        ChannelFilter::Params params(other.filters().at(0));
        params.rateReject.rate.assign(before + 7);
        ChannelFilter::apply(other, *ChannelFilter::typeOf(params), params);
        EXPECT_EQ(rateOf(other), before + 7);
        EXPECT_EQ(rateOf(chain), before);
    }
}
