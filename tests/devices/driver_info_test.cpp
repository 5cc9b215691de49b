/*
 * Checks the table of known display models: its lookups by name, type, device code and firmware
 * file name, and the texts shown to users. Two loops compare it with the setup side, so that a
 * display type added there without a matching model, or with a different answer on keeping tracks,
 * is noticed.
 */
#include "devices/driver_info.h"

#include <gtest/gtest.h>

#include "features/panels/lap_timing_setup.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using namespace Display;

TEST(DriverInfo, IsFoundByNameTypeAndDeviceCode) {
    // Names are matched with their case, and a miss gives null.
    EXPECT_EQ(findDriverInfoByName("jw24"), nullptr);
    EXPECT_EQ(findDriverInfoByName("JW24")->productId, 1);
    EXPECT_EQ(findDriverInfoByDisplayType(DISPLAY_MVK4)->name, "MVK4v2");
    EXPECT_EQ(findDriverInfoByDisplayType(DISPLAY_KLX_JW7)->name, "KLX JW-7");
    // The code holds the product in its upper 16 bits and the vendor in its lower ones, so this is
    // product 0. The bare 0x6119 below therefore counts as a vendor and finds nothing.
    EXPECT_EQ(findDriverInfoByDeviceCode(0x00003F8A)->name, "WZN510");
    EXPECT_EQ(findDriverInfoByDeviceCode(0x611903EB)->name, "Legacy Display");
    EXPECT_EQ(findDriverInfoByDeviceCode(0x6119), nullptr);
    EXPECT_EQ(findDriverInfoByFirmware("JW7-L_02V15.bin")->brand, Brand::Klx);
    EXPECT_EQ(findDriverInfoByFirmware("MVK4v3_02V15.bin")->displayType, DISPLAY_MVK4);
    EXPECT_EQ(findDriverInfoByFirmware("MVK35_02V15.bin")->name, "MVK35");
    // MVK35 is also a prefix of this name, so the longer match has to win.
    EXPECT_EQ(findDriverInfoByFirmware("MVK35_L_02V15.bin")->name, "MVK35_L");
    EXPECT_EQ(findDriverInfoByFirmware("newest.bin"), nullptr);
}

TEST(DriverInfo, EverySelectableTypeHasAModel) {
    for (const uint16_t type : selectableDisplayTypes()) {
        if (type == DISPLAY_WZN8E) continue; // no device of this type is known
        EXPECT_NE(findDriverInfoByDisplayType(type), nullptr) << type;
    }
}

TEST(DriverInfo, KnowsTheSameDisplaysWithTracksAsLapTiming) {
    for (const uint16_t type : selectableDisplayTypes()) {
        const auto setup = ::Setup::createNew(type);
        if (!setup->getDisplayType().hasLapTime) continue;
        bool canKeepTracks = false;
        // Several models can share a display type, so all 256 product numbers are tried and one
        // model that keeps tracks is enough. Any support value other than No counts.
        for (uint32_t product = 0; product < 0x100; ++product)
            if (const DriverInfo* const model = findDriverInfoByDeviceCode(product << 16 | 0x3F8A))
                canKeepTracks |= model->displayType == type && model->keepsTracks != Support::No;
        EXPECT_EQ(LapTimingSetup(*setup).canKeepTracks(), canKeepTracks) << setup->getDisplayType().name;
    }
}

TEST(DriverInfo, TellsWhatUsersSee) {
    EXPECT_EQ(findDriverInfoByName("MVK4 FZ")->typeText(), "Display Logger");
    EXPECT_EQ(findDriverInfoByName("JW24")->typeText(), "Display");
    // The entry for no known model has an empty type but still an icon, so a caller can show it
    // without a special case.
    EXPECT_EQ(noDriverInfo().typeText(), "");
    EXPECT_STREQ(noDriverInfo().iconName(), "warning.48x48");
    EXPECT_TRUE(findDriverInfoByName("JW6")->acceptsFirmwareType(FirmwareType::ModelProcessor));
    EXPECT_FALSE(findDriverInfoByName("JW6")->acceptsFirmwareType(FirmwareType::ObdiiApplet));
    EXPECT_EQ(findDriverInfoByName("Ostrel UX5")->obdAppletPrefixes()[1], "UX7-OBDII_Applet-");
}
