/*
 * Checks how CAN requests are created, stored, erased and brought up to date on opening. Requests
 * share one wake-up sensor item, which stays when they are erased. Stored frames are compared as
 * raw integers, because the setup shifts identifiers and swaps some of their bytes.
 */
#include "can/receive/can_request_item.h"

#include "can/can_setup.h"
#include "setup/model/setup_pages.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using quor::CanId;

namespace {

class CanRequests : public UiThread, protected CanSetup {
  protected:
    CanRequestItem create(const CanRequestItem& like = {}, uint32_t portNumber = 0) {
        return CanRequestItem::create(*setup, like, portNumber);
    }
};

} // namespace

TEST_F(CanRequests, AreNamedByTheirPortAndTakeTheirTemplatesRate) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { create(); }));
    const CanRequestItem first = requests().at(0);
    EXPECT_EQ(first.name(), "CAN Request P1-1");
    EXPECT_EQ(first.rate(), 100);
    // The default identifier 0x100 is stored shifted left by 5.
    EXPECT_EQ(first.item()->getInteger(VID_CAN_OUTPUT), 0x2000u);
    EXPECT_TRUE(findMonitorGauge(*first.item()));
    first.setRate(0);
    // A template's rate of 0 is copied and not taken for a missing one, which would give 100.
    EXPECT_EQ(create(first).rate(), 0);
    EXPECT_EQ(create({}, 1).name(), "CAN Request P2-1");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.erase(); }));
    EXPECT_EQ(create().name(), "CAN Request P1-1");
    // The request on port 1 is not counted here, but it uses the same wake-up sensor.
    EXPECT_EQ(requests().size(), 2u);
    EXPECT_EQ(info->itemCount(TID_CAN_TX_WAKEUP), 1u);
}

TEST_F(CanRequests, LeaveTheirCommonSensorAsItIs) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { edit([&] { create().setName("Wake"); }); }));
    EXPECT_EQ(requests().at(0).name(), "Wake");
    requests().at(0).erase();
    ASSERT_EQ(info->itemCount(TID_CAN_TX_WAKEUP), 1u);
    EXPECT_EQ(info->itemAt(TID_CAN_TX_WAKEUP, 0)->getString(VID_NAME), "CANTXWAKEUP");
}

TEST_F(CanRequests, StoreTheirFramesAsTheDisplayReadsThem) {
    const CanRequestItem request = create();
    const SetupItem& item = *request.item();
    request.setDlc(12);
    request.setByte(7, 0xFF);
    request.setByte(2, 0xAB);
    request.setByte(7, 0x81);
    EXPECT_EQ(request.dlc(), 8);
    // Byte 7 is the highest, and setting it again has replaced 0xFF. The length 12 was cut to 8.
    EXPECT_EQ(request.value(), 0x8100000000AB0000u);

    request.setCanId(CanId::extended(0x123));
    request.setRespondToId(CanId(0x123));
    // Extended identifiers are shifted left by 3: 0x123 << 3 is 0x918. Those to respond to also
    // have their two low bytes swapped: 0x123 << 5 is 0x2460 and becomes 0x6024, and 0x0918
    // becomes 0x1809.
    EXPECT_EQ(item.getInteger(VID_EXT_CAN_OUTPUT), 0x918u);
    EXPECT_EQ(item.getInteger(VID_RESPOND_TO_CAN_CODE), 0x6024u);
    request.setRespondToId(CanId::extended(0x123));
    EXPECT_EQ(item.getInteger(VID_RESPOND_TO_EXT_CAN_CODE), 0x1809u);
    EXPECT_EQ(request.respondToId(), CanId::extended(0x123));
    EXPECT_EQ(request.rate(), 100);
    // Setting a rate ends responding, so even the same rate is a change and clears the identifier.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { request.setRate(100); }));
    EXPECT_FALSE(request.respondToId());
}

TEST_F(CanRequests, OfOldSetupsAreHiddenWhileTheyLoad) {
    edit([&] { create().item()->deleteValue(VID_HIDDEN); });
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_EQ(requests().size(), 1u); }));
    const TemporaryFolder folder;
    const quor::String path((folder.path / "old.jw6.qvn").c_str());
    setup->saveAs(path);
    const auto isHidden = [](const std::shared_ptr<::Setup>& opened) {
        return opened->findChannelItem("CAN Request P1-1")->getBool(VID_HIDDEN, false);
    };
    // A preview shows the item as it was saved, and only a full opening adds the missing value.
    EXPECT_FALSE(isHidden(::Setup::openPreview(path)));
    const std::shared_ptr<::Setup> mended = ::Setup::openShared(path);
    EXPECT_TRUE(isHidden(mended));
    EXPECT_TRUE(reopensUnmodified(*mended));
}
