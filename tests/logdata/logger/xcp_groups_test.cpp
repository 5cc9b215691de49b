/*
 * Tests how measurement channels are gathered into groups by bus, protocol and CAN id, and how the
 * groups are named. The fixture's `add` makes a channel and puts it into `all`, and `rows` turns
 * the resulting groups into text with their channel counts.
 */
#include "logdata/logger/xcp_groups.h"

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/models/settings.h"

using namespace qtr;
using testing::ElementsAre;

namespace {

class XcpGroups : public testing::Test {
  protected:
    std::shared_ptr<LogChannelInfo> add(XcpKind kind, int bus, int id, int subKey, int master = 0x700) {
        const auto channel = std::make_shared<LogChannelInfo>();
        channel->input = {.canId = id,
                          .canBus = uint8_t(bus),
                          .request = {.canId = master, .channel = int16_t(subKey)},
                          .isCcp = kind == XcpKind::Ccp,
                          .isXcp = kind == XcpKind::Xcp};
        all.addChannel(channel);
        return channel;
    }
    /// Returns the name of each group and its number of channels.
    std::vector<std::string> rows(int bus, XcpKind kind) {
        const auto& groups = all.list(bus, kind).groups;
        std::vector<std::string> found;
        for (int row = 0; row < groups.rowCount(); ++row)
            found.push_back(groups.getText({row, 0}).toUtf8() + ": " +
                            std::to_string(groups.rows()[row]->channels.rowCount()));
        return found;
    }

    LoggerSetupXcpGroups all;
};

} // namespace

TEST_F(XcpGroups, GatherChannelsByBusKindAndIdentifier) {
    // `add` has already added the channel, so each is added twice here and must still count once.
    // CCP groups are also split by sub key, as 1, 2, 1 give counts of 2 and 1, whereas XCP puts
    // all three together.
    for (const XcpKind kind : {XcpKind::Ccp, XcpKind::Xcp})
        for (const int subKey : {1, 2, 1}) all.addChannel(add(kind, 0, 0x123, subKey));
    // Bit 29 isn't shown as part of the id, but makes it eight digits wide.
    add(XcpKind::Xcp, 1, 0x20000123, 0, 0x701);
    all.addChannel(std::make_shared<LogChannelInfo>());
    EXPECT_THAT(rows(0, XcpKind::Ccp), ElementsAre("ID 0x123 (1): 2", "ID 0x123 (2): 1"));
    EXPECT_THAT(rows(0, XcpKind::Xcp), ElementsAre("DTO 0x123: 3"));
    EXPECT_THAT(rows(1, XcpKind::Xcp), ElementsAre("DTO 0x00000123: 1"));

    // The settings outlive this test, so the value is set back below.
    quor::appSettings().setValue("app/hex_can_ids", false);
    EXPECT_THAT(rows(0, XcpKind::Xcp), ElementsAre("DTO 291: 3"));
    quor::appSettings().setValue("app/hex_can_ids", true);
}

TEST_F(XcpGroups, RefuseASecondMaster) {
    add(XcpKind::Xcp, 0, 0x10, 0, 0);
    // Master 0 counts as a master, so 0x701 is refused for a known and for a new id. The refused
    // channels must leave no trace.
    for (const int id : {0x10, 0x11}) EXPECT_THROW(add(XcpKind::Xcp, 0, id, 0, 0x701), quor::Exception);
    EXPECT_THAT(rows(0, XcpKind::Xcp), ElementsAre("DTO 0x010: 1"));
    EXPECT_EQ(all.list(0, XcpKind::Xcp).masterId().bits(), 0u);
}
