/*
 * Makes up to 2000 random edits to a small setup of channels and gauges and checks that each
 * recorded edit can be undone and redone as one step. A round takes a text picture of the whole
 * item tree, makes one edit and takes another picture. It then recomputes the channels, which must
 * change nothing in the tree, and compares the pictures after undo and after redo. The gauges
 * serve as witnesses: unless a channel was removed, each must still show the same channel as
 * before. All random choices come from one seeded engine, so a failing round can be found again by
 * its number.
 */
#include <algorithm>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/services/message_suppression.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "setup/model/unit_preferences.h"

using quor::RCPtr;

namespace {

/// Edits channels at random. The sequence is the same in each run.
class ChannelEditsTest : public testing::Test, protected ChannelSetup {
  protected:
    // Numbers 3 and 6 become function tables and the other six become scalars, so edits meet both
    // kinds from the first round. Each channel then gets one gauge that reads it.
    ChannelEditsTest() {
        for (int number = 1; number <= 8; ++number)
            channels.createChannel(number % 3 == 0 ? ChannelKind::FunctionTable : ChannelKind::Scalar);
        const RCPtr<SetupItem> page = addItem(TID_SCREEN_PAGES, "Race");
        const SetupUndoScope scope(*setup, "Show");
        for (const auto& channel : channels.rows())
            page->appendItem(TID_GAUGE)->setReference(RID_INPUT, channel->item());
        // The list is filled once, because no edit in the table adds a gauge. Channels created
        // later therefore have no gauge of their own.
        gauges = page->getGroup(TID_GAUGE)->items();
    }

    // Returns 0 to count - 1, so pick(4) gives 0, 1, 2 or 3. The count must be above zero, since
    // the remainder of a division by zero is undefined.
    int pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    // Needs at least one row. The test tops the list up to four channels before each edit, so even
    // an edit that erases a row starts with enough.
    UnifiedChannel& pickChannel() { return *channels.rows()[pick(channels.rowCount())]; }

    // The list holds two units of pressure and one of temperature, so a change of units can stay
    // within a quantity or leave it.
    quor::units::UnitID pickUnits() {
        constexpr const char* units[] = {"", "pressure:bar", "pressure:psi", "temperature:C"};
        return quor::units::UnitID::fromText(units[pick(std::size(units))]);
    }

    /// Does what the setup's checks do.
    void removeLooseReferences() {
        // Runs inside the undo scope of the removal, so that one undo brings back both the channel
        // and the references to it.
        for (const RCPtr<SetupItem>& channel : getChannelItems(*setup)) removeBrokenReferences(*channel);
        for (const RCPtr<SetupItem>& gauge : gauges) removeBrokenReferences(*gauge);
    }

    /// Returns the channel that the user sees on each gauge. Null if it was removed.
    std::vector<const UnifiedChannel*> shownChannels() const {
        // The pointers are only compared, never followed. A renamed or changed channel thus still
        // counts as the same one, as long as its object stays.
        std::vector<const UnifiedChannel*> shown;
        for (const RCPtr<SetupItem>& gauge : gauges)
            shown.push_back(unifiedChannelOfItem(gauge->getReference(RID_INPUT)));
        return shown;
    }

    // Builds a table of possible edits and runs one of them. The lambdas capture by reference and
    // make their own random picks only when called, so the edits that are not chosen draw nothing.
    // The item and the input are drawn beforehand and shared by the entries that need them.
    void editOnce() {
        constexpr uint16_t sensors[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING, TID_AVERAGE,
                                        TID_FREEZE, TID_ALARM,    TID_ON_CHANGE,  TID_SENSOR_LIBRARY};
        const RCPtr<SetupItem> item = pickChannel().item();
        // Gives input 1 or 2.
        const auto input = static_cast<uint16_t>(1 + pick(2));
        const std::function<void()> edits[] = {
            [&] { setSourceItem(item, input, pickChannel().item()); },
            [&] { pickChannel().changeSensorType(sensors[pick(std::size(sensors))]); },
            [&] { setSharedSensor(*item, *pickChannel().sensorItem()); },
            [&] { pasteSensor(*item, *pickChannel().sensorItem()); },
            [&] { InputModifierChain(item, input).addFilter(); },
            [&] { InputModifierChain(item, input).clear(); },
            [&] { InputModifierChain(item, 1).copyFiltersFrom({pickChannel().item(), input}); },
            [&] { channels.renameChannel(pickChannel(), "Name " + quor::toString(pick(1000))); },
            [&] { setInputUnits(*item, pickUnits()); },
            [&] {
                // Erasing a row can leave gauges and other channels with references to the removed
                // channel. They are cleared in the same edit, because the checks after it accept
                // no broken reference.
                channels.eraseRow(pick(channels.rowCount()));
                removeLooseReferences();
            },
            [&] { pickChannel().setSource(input, &pickChannel()); },
            [&] { pickChannel().overrideDisplayUnits(pickUnits()); },
            [&] { pickChannel().setUnitsMode(static_cast<ChannelUnitsMode>(1 + pick(3))); },
            [&] { setup->part<UnitPreferences>().setUnits(pickUnits()); },
            [&] { channels.createChannel(ChannelKind::Scalar); },
        };
        // The scope stands outside the try block, so it gathers all changes of an edit into one
        // step and is still open while a refusal is caught.
        const SetupUndoScope scope(*setup, "Edit");
        try {
            edits[pick(std::size(edits))]();
        } catch (const quor::Exception&) {
            // Some edits are refused, such as a loop of sources.
        }
    }

    /// Returns all items with their values. Ignores the order of an item's values and groups.
    std::vector<std::string> contents() const {
        // The tree is flattened depth first, with one line for each item and a parent ahead of its
        // children. Two pictures can then be compared as plain lists.
        std::vector<std::string> lines;
        describe(*setup->getRoot(), lines);
        return lines;
    }

    static void describe(const SetupItem& item, std::vector<std::string>& lines) {
        std::vector<uint16_t> vids = item.getValueList();
        // Sorting by number makes the line independent of the order in which the item lists its
        // values, which undo need not restore.
        std::ranges::sort(vids);
        std::string line = std::to_string(item.getTid());
        for (const uint16_t vid : vids) {
            const Velmora5::StoredBytes bytes = item.getBytes(vid);
            // The length is passed along because the bytes may contain zeros, at which a plain C
            // string would end. An item of type 7 with the value 3 holding "ab" gives "7 3=ab".
            line += ' ' + std::to_string(vid) + '=' + std::string(bytes.data(), bytes.size());
        }
        lines.push_back(std::move(line));
        for (uint32_t index = 0; index < item.groupCount(); ++index)
            for (const RCPtr<SetupItem>& child : item.groupAt(index)->items()) describe(*child, lines);
    }

    // Checks what must hold after an edit, an undo and a redo alike. It goes through the channels
    // of the master list, which include the stages, and compares what each channel object reports
    // with what its item holds.
    void expectSensorsAndStages() const {
        for (const SetupChannel* channel : channels.master().channels()) {
            // Having no sensor is fine, but a sensor reference must lead to a sensor.
            EXPECT_FALSE(channel->item()->hasReference(RID_SENSOR) && !channel->sensorItem());
            for (const uint16_t number : getReferenceNumbers(*channel->item()))
                EXPECT_FALSE(isReferenceBroken(*channel->item(), number)) << channel->name();
            EXPECT_EQ(channel->name(), channel->item()->getString(VID_NAME));
            // The flags held by the channel must equal freshly computed ones, or the object missed
            // a change of its item.
            EXPECT_EQ(channel->flags(), computeChannelFlags(*channel->item())) << channel->name();
            // A stage exists only for its consumers, so one that nobody reads should have gone
            // with the last of them.
            EXPECT_FALSE(channel->isStage() && getConsumers(*channel->item()).empty()) << channel->name();
        }
    }

    std::vector<RCPtr<SetupItem>> gauges;
    // The fixed seed repeats the same draws in each run.
    std::mt19937 random{7};
};

} // namespace

TEST_F(ChannelEditsTest, EveryEditIsUndoneWhole) {
    const quor::MessageSuppression suppression;
    // HasFailure also sees the failed EXPECT checks of the helpers, so the loop stops at the first
    // bad round instead of reporting its consequences.
    for (int round = 0; round < 2000 && !HasFailure(); ++round) {
        // The top-up comes before the history position and the first picture are taken, so its own
        // undo step does not belong to the round.
        if (channels.rowCount() < 4) channels.createChannel(ChannelKind::Scalar);
        const unsigned steps = history.position();
        const std::vector<std::string> before = contents();
        const std::vector<const UnifiedChannel*> shown = shownChannels();
        const int count = channels.rowCount();
        editOnce();
        const std::vector<std::string> after = contents();
        expectSensorsAndStages();
        // Marking each row forces a full recomputation. If that changed the items, the edit itself
        // had left work undone.
        for (const auto& channel : channels.rows()) channel->markDirty();
        channels.update();
        // Compared with == inside ASSERT_TRUE, so a failure prints the round and not two long
        // lists.
        ASSERT_TRUE(contents() == after) << round << ": companions were left behind";
        // After a removal a gauge may rightly show nothing, so the gauges are compared only if no
        // row went away.
        const bool isRemoval = channels.rowCount() < count;
        EXPECT_TRUE(isRemoval || shownChannels() == shown) << round;
        // An edit that was refused or changed nothing may record no step. An undo would then take
        // back the step of an earlier round.
        if (history.position() == steps) continue;
        history.undo();
        ASSERT_TRUE(contents() == before) << round;
        expectSensorsAndStages();
        history.redo();
        ASSERT_TRUE(contents() == after) << round;
    }
}
