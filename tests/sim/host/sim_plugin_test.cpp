/*
 * Checks how simulator plugins are told apart by file name, gathered in a catalog and chosen for a
 * display, and which launch options are accepted. Files of a StandInHost serve where something
 * must exist on disk; other paths are mere names, as SimPlugin and addPlugin take them without a
 * file.
 */
#include "sim/host/sim_plugin.h"

#include <gtest/gtest.h>

#include "setup/displaytypes/display_type_info.h"
#include "sim/host/simulator_options.h"
#include "sim/host/stand_in_host.h"
#include "support/thrown_message.h"

using quor::String;

namespace {

TEST(SimPlugins, AreToldByTheirFileNames) {
    // The dot in the folder must not count as part of the name. JW06X gives variant 6; a name
    // without such a part has variant 3.
    const SimPlugin withVariant("/a.b/QUOR_DISPLAY.01x23.JW06X.so");
    EXPECT_EQ(withVariant.title(), "QUOR_DISPLAY 01x23");
    EXPECT_EQ(withVariant.variant, 6u);
    EXPECT_EQ(SimPlugin("/A.B.02x05.so").title(), "A.B 02x05");
    EXPECT_EQ(SimPlugin("/A.02x05.so").variant, 3u);
    for (const char* path : {"/A.1x2_beta.so", "/A.so", "/A.JWX.so", "/A.12.so"})
        EXPECT_FALSE(SimPlugin(path).isValid()) << path;
    EXPECT_FALSE(SimPlugin("/A.0x0.so").knownVersion());

    const SimPlugin replaced = withVariant.replacedBy("/build/debug.so");
    EXPECT_EQ(replaced.name, "QUOR_DISPLAY");
    EXPECT_FALSE(replaced.knownVersion());
}

TEST(SimPlugins, AreFoundOnceAndTheNewestIsChosen) {
    const StandInHost files;
    for (const char* name : {"A.01x09.so", "A.01x10.so", "A.1x2_beta.so", "A.09x00.txt", "B.01x10.so"})
        files.writeFirmware("", name);
    const std::string folder = "<firmware>" + files.folder.path.string() + "</firmware>";
    SimPluginCatalog catalog;
    // The text breaks off, yet what was read before the break counts. The folder is named twice
    // but its plugins are listed once.
    catalog.readOverride(files.writeFirmware("<simulator><host>/my/host</host>" + folder + folder + "<broken",
                                             "override.xml"));
    catalog.scan();
    EXPECT_EQ(catalog.hostExe, "/my/host");
    ASSERT_EQ(catalog.plugins.size(), 3u);
    // A.01x10 and B.01x10 are equally new, and the first of them wins. A path that is still in the
    // list goes before any newer version.
    EXPECT_EQ(choosePlugin(catalog.plugins, {}), 1);
    EXPECT_EQ(choosePlugin(catalog.plugins, files.pathOf("A.01x09.so")), 0);
    catalog.addPlugin("/A.00x01.JW04X.so");
    // Variant 4 outranks the usual 3, even with the far older version 00x01.
    EXPECT_EQ(choosePlugin(catalog.plugins, "/gone"), 3);

    DisplayTypeInfo display;
    EXPECT_EQ(catalog.pluginsFor(display).size(), 4u);
    // Without names a display takes all plugins. With them case matters, so "a" does not find A.
    display.simulatorFirmwareNames = {"a", "B"};
    EXPECT_EQ(catalog.pluginsFor(display).size(), 1u);
}

TEST(SimPlugins, OfOtherDisplaysAreNotOffered) {
    SimPluginCatalog catalog;
    for (const char* path : {"/JW35.09x00.so", "/QUOR_DISPLAY.01x23.so", "/JW6.01x30.so", "/KLX_JW.02x00.so"})
        catalog.addPlugin(path);
    std::string offered;
    for (const SimPlugin& plugin : catalog.pluginsFor(displayTypeInfo(DISPLAY_JW6)))
        offered += plugin.title().toUtf8() + "; ";
    EXPECT_EQ(offered, "QUOR_DISPLAY 01x23; JW6 01x30; ");
}

TEST(SimulatorLaunchOptions, TakeOnlyDigitsAsADelay) {
    EXPECT_EQ(parseStartupDelay("0"), 0u);
    EXPECT_EQ(parseStartupDelay("4294967295"), 4294967295u);
    // The first text is one more than 32 bits hold and must be refused, not wrapped to 0.
    for (const char* text : {"4294967296", "", " 5", "+1", "-1", "5 ms", "1.5"})
        EXPECT_THROW(parseStartupDelay(text), quor::Exception) << text;
}

TEST(SimulatorLaunchOptions, NameFilesThatTheDisplayCanUse) {
    const String file = StandInHost::program();
    // Gives the message of the refusal, or an empty text if the options are accepted.
    const auto refusal = [](const SimulatorOptions& options, const DisplayTypeInfo* display) {
        return messageThrownBy([&] { options.validate(display); });
    };
    EXPECT_EQ(refusal({.firmwareDll = file}, nullptr), "");
    EXPECT_EQ(refusal({.modelImage = file}, &displayTypeInfo(DISPLAY_JW6)), "");
    EXPECT_EQ(refusal({.modelImage = file}, &displayTypeInfo(DISPLAY_JW24)),
              "This display does not support JWX Model simulation.");
    // The last path has a zero byte after an existing name. A C function would stop there and find
    // the file, so the whole text must be checked.
    for (const String& path : {String("relative.so"), String("/"), file + String(std::string_view("\0x", 2))})
        EXPECT_EQ(refusal({.firmwareDll = path}, nullptr),
                  "Specify an existing file using its absolute path: " + path.toUtf8());
}

} // namespace
