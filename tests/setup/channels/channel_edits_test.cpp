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
#include "setup/model/setup_group.h"

using quor::RCPtr;

namespace {

/// Edits channels at random, always in the same way.
class ChannelEditsTest : public testing::Test, protected ChannelSetup {
  protected:
    ChannelEditsTest() {
        for (int number = 1; number <= 8; ++number)
            channels.createChannel(number % 3 == 0 ? ChannelKind::FunctionTable : ChannelKind::Scalar);
    }

    int pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    UnifiedChannel& pickChannel() { return *channels.rows()[pick(channels.rowCount())]; }

    void editOnce() {
        constexpr uint16_t sensors[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING, TID_AVERAGE,
                                        TID_FREEZE, TID_ALARM,    TID_ON_CHANGE,  TID_SENSOR_LIBRARY};
        const RCPtr<SetupItem> item = pickChannel().item();
        const auto input = static_cast<uint16_t>(1 + pick(2));
        const std::function<void()> edits[] = {
            [&] { setSourceItem(item, input, pickChannel().item()); },
            [&] { pickChannel().changeSensorType(sensors[pick(std::size(sensors))]); },
            [&] { setSharedSensor(*item, *pickChannel().sensorItem()); },
            [&] { pasteSensor(*item, *pickChannel().sensorItem()); },
            [&] { InputModifierChain(item, input).addFilter(); },
            [&] { InputModifierChain(item, input).clear(); },
            [&] {
                InputModifierChain(item, 1).copyFiltersFrom({pickChannel().item(), input});
            },
            [&] { channels.renameChannel(pickChannel(), "Name " + quor::toString(pick(1000))); },
            [&] {
                setInputUnits(*item, {pick(2) ? "bar" : "psi", "pressure"});
            },
            [&] { channels.eraseRow(pick(channels.rowCount())); },
            [&] { channels.createChannel(ChannelKind::Scalar); },
        };
        const SetupUndoScope scope(*setup, "Edit");
        try {
            edits[pick(std::size(edits))]();
        } catch (const quor::Exception&) {
            // Refused, as a circle of sources is.
        }
    }

    /// All items with their values. The order of an item's values, and of its groups, doesn't matter.
    std::vector<std::string> contents() const {
        std::vector<std::string> lines;
        describe(*setup->getRoot(), lines);
        return lines;
    }

    static void describe(const SetupItem& item, std::vector<std::string>& lines) {
        std::vector<uint16_t> vids = item.getValueList();
        std::ranges::sort(vids);
        std::string line = std::to_string(item.getTid());
        for (const uint16_t vid : vids) {
            const Velmora5::StoredBytes bytes = item.getBytes(vid);
            line += ' ' + std::to_string(vid) + '=' + std::string(bytes.data(), bytes.size());
        }
        lines.push_back(std::move(line));
        for (uint32_t index = 0; index < item.groupCount(); ++index)
            for (const RCPtr<SetupItem>& child : item.groupAt(index)->items()) describe(*child, lines);
    }

    /// References to a channel that was removed are mended by the setup's checks.
    void expectSensorsAndStages() const {
        for (const SetupChannel* channel : channels.master().channels()) {
            EXPECT_FALSE(channel->item()->hasReference(RID_SENSOR) && !channel->sensorItem());
            EXPECT_EQ(channel->name(), channel->item()->getString(VID_NAME));
            EXPECT_EQ(channel->flags(), computeChannelFlags(*channel->item())) << channel->name();
            EXPECT_FALSE(channel->isStage() && getConsumers(*channel->item()).empty()) << channel->name();
        }
    }

    std::mt19937 random{7};
};

} // namespace

TEST_F(ChannelEditsTest, EveryEditIsUndoneWhole) {
    const quor::MessageSuppression suppression;
    for (int round = 0; round < 2000 && !HasFailure(); ++round) {
        if (channels.rowCount() < 4) channels.createChannel(ChannelKind::Scalar);
        const unsigned steps = history.position();
        const std::vector<std::string> before = contents();
        editOnce();
        const std::vector<std::string> after = contents();
        expectSensorsAndStages();
        if (history.position() == steps) continue;
        history.undo();
        ASSERT_TRUE(contents() == before) << round;
        expectSensorsAndStages();
        history.redo();
        ASSERT_TRUE(contents() == after) << round;
    }
}
