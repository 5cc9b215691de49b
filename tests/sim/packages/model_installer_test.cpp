/*
 * Checks what a model package does to a setup: the firmware it stores, the receive sources and
 * channels it creates, and the messages it transmits to the model. Packages are made from DBC
 * texts, where rx holds what the model sends and tx what it receives, and are mostly installed
 * from memory. Results are judged by names, by a hash over the setup tree and by the undo history,
 * as an install has to be one step or no change. Reinstalls, refusals, reloads from a file and
 * protection build on the same fixture.
 */
#include "sim/packages/model_installer.h"

#include <gmock/gmock.h>

#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/can_port_items.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup_pages.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/model_signals.h"
#include "sim/packages/test_package.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/thrown_message.h"

using namespace JwModelPackageLocal;
using quor::String;
using quor::units::UnitID;
using testing::HasSubstr;

namespace {

class ModelInstallation : public testing::Test, protected NewSetup {
  protected:
    // The default package transmits this channel as its first signal, and an install is refused if
    // a transmit signal has no matching channel.
    ModelInstallation() : NewSetup(DISPLAY_JW6) { add(ChannelKind::Scalar, "Engine Speed"); }

    void install(const TestPackage& made = {}) { made.inMemory().install(*setup); }
    // Returns the message of the refusal and checks along the way that the setup was left as it
    // was.
    std::string refusal(const TestPackage& made) {
        std::string text;
        EXPECT_TRUE(changesNothing(*setup, [&] { text = messageThrownBy([&] { install(made); }); }));
        return text;
    }
    std::vector<String> sourceNames() const {
        std::vector<String> names;
        for (const auto& source : modelSources(*setup)) names.push_back(source->getString(VID_NAME));
        return names;
    }
    std::vector<CanTransmitMsg> messages() const { return CanTransmitMsg::listOnPort(*setup, modelCanPort); }

    // Compared with the default build, the frame and the factor of Grip change, Mode has no texts
    // for its values, Slip is gone and Yaw is new. The transmit side is not named here, so it
    // stays that of the default package.
    const TestPackage nextBuild{.rx =
                                    "BO_ 257 Out: 8 Model\n"
                                    " SG_ Grip : 8|12@1+ (2,0) [0|0] \"kPa\" Dash\n"
                                    " SG_ Mode : 0|8@1+ (1,0) [0|0] \"\" Dash\n"
                                    " SG_ Yaw : 32|8@1+ (1,0) [0|0] \"\" Dash\n",
                                .epk = "build 2"};
    quor::parsers::ListReporter reporter;
    const TemporaryFolder folder;
};

TEST_F(ModelInstallation, IsOneStepThatBringsFirmwareChannelsAndMessages) {
    changeProjectLocation(*setup, "/project");
    // Storing the same folder again must not leave an undo step behind.
    EXPECT_TRUE(changesNothing(*setup, [&] { changeProjectLocation(*setup, "/project"); }));
    ASSERT_TRUE(isOneUndoStep(*setup, [&] { install(); }));
    EXPECT_EQ(installedModelItem(*setup)->getValueSize(VID_DATA), 0x600u);
    EXPECT_EQ(getConnectionItem(*setup, modelCanPort)->getString(VID_EPK), "build 1");
    EXPECT_EQ(getModelProjectFolder(*setup), "/project");
    EXPECT_FALSE(info->hasValue(VID_PROJECT_FOLDER));
    EXPECT_EQ(sourceNames(), (std::vector<String>{"Grip", "Mode", "Slip"}));
    ASSERT_EQ(messages().size(), 1u);
    EXPECT_EQ(messages()[0].signalAt(0).sourceChannelDisplayName(), "Engine Speed");
    EXPECT_EQ(messages()[0].signalAt(1).sourceChannelDisplayName(), "Grip");

    // Erasing takes out the embedded firmware but leaves the model installed, so a second erase
    // finds nothing to do and the removal below is still a step of its own.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { eraseEmbeddedModelFirmware(*setup, reporter); }));
    EXPECT_TRUE(changesNothing(*setup, [&] { eraseEmbeddedModelFirmware(*setup, reporter); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { removeJwxModel(*setup, reporter); }));
    EXPECT_EQ(reportOf(reporter), "");
    EXPECT_TRUE(sourceNames().empty() && messages().empty() && !installedModelItem(*setup));
    // Mode:Value is the companion that holds the texts of Mode; it has to go with its signal,
    // while the user's Engine Speed stays.
    for (const char* const name : {"Grip", "Mode", "Mode:Value"})
        EXPECT_FALSE(setup->findChannelItem(name)) << name;
    EXPECT_TRUE(setup->findChannelItem("Engine Speed"));
}

TEST_F(ModelInstallation, OfTheNextBuildKeepsTheChannelsOfGauges) {
    install();
    const auto grip = setup->findChannelItem("Grip"), mode = setup->findChannelItem("Mode");
    quor::RCPtr<SetupItem> gauge;
    {
        const SetupUndoScope scope(*setup, "Show");
        gauge = addMonitorChannel(grip);
        // If no new gauge comes back, the one that already shows the channel is taken.
        if (!gauge) gauge = findMonitorGauge(*grip);
    }
    const uint32_t outputs = info->itemCount(TID_OUTPUT), scalars = info->itemCount(TID_SCALAR);
    // The same build again must add neither outputs nor scalars.
    install();
    EXPECT_EQ(info->itemCount(TID_OUTPUT), outputs);
    EXPECT_EQ(info->itemCount(TID_SCALAR), scalars);
    EXPECT_TRUE(setup->findChannelItem("Mode:Value"));

    const uint64_t before = treeHash(*setup);
    install(nextBuild);
    // The gauge refers to the channel item itself, not to its name, so the next build has to
    // update that item in place; a new item named Grip would leave the gauge without its channel.
    EXPECT_TRUE(gauge->getReference(RID_CHANNEL) == grip && grip->isValid() && mode->isValid());
    EXPECT_EQ(sourceNames(), (std::vector<String>{"Grip", "Mode", "Yaw"}));
    const CanSetupSignal signal(grip);
    EXPECT_EQ(signal.canId(), quor::CanId::standard(257));
    EXPECT_EQ(signal.scaling().multiplier(), 2);
    EXPECT_FALSE(setup->findChannelItem("Slip") || setup->findChannelItem("Mode:Value"));
    // A fresh setup gives the count to expect, so nothing is left over from the texts that Mode
    // had.
    EXPECT_EQ(info->itemCount(TID_BIT_STRING), NewSetup(DISPLAY_JW6).info->itemCount(TID_BIT_STRING));
    EXPECT_EQ(messages().size(), 1u);
    history.undo();
    EXPECT_EQ(treeHash(*setup), before);

    // The user's choices stay.
    {
        const SetupUndoScope scope(*setup, "Choose");
        // Rate and filter are not part of the package, so they must survive although the signal is
        // written again.
        CanSetupSignal(grip).sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        changeSensorType(*CanSetupSignal(grip).scaling().filters().addFilter(), TID_AVERAGE);
    }
    install(nextBuild);
    EXPECT_EQ(CanSetupSignal(grip).sourceItem()->getInteger(VID_ABS_RATE), 3u);
    EXPECT_EQ(CanSetupSignal(grip).scaling().filterText(), "Average Since Reset");
    // Takes back the install and then the user's choices, which leaves the first build for the
    // next case.
    history.undo();
    history.undo();

    // A message of the last build may have the name of a signal in the next build.
    TestPackage sendsYaw;
    // Renames the transmit frame from In to Yaw, the name of a signal that the next build
    // receives.
    sendsYaw.tx.replace(sendsYaw.tx.find("In"), 2, "Yaw");
    install(sendsYaw);
    install(nextBuild);
    EXPECT_EQ(sourceNames().back(), "Yaw");
    history.undo();
    history.undo();

    // A channel that is shown in other units has a companion with its name.
    unifiedChannelOfItem(setup->findChannelItem("Grip"))->overrideDisplayUnits(UnitID::fromText("psi"));
    // Makes sure that the name now finds the companion and not the channel of the signal, as
    // otherwise the checks below would prove nothing.
    ASSERT_NE(primaryChannelItem(setup->findChannelItem("Grip")), setup->findChannelItem("Grip"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { install(nextBuild); }));
    EXPECT_EQ(unifiedChannelOfItem(setup->findChannelItem("Grip"))->displayUnits().unit, "psi");
    EXPECT_EQ(
        findMonitorGauge(*setup->findChannelItem("Grip"))->getReference(RID_CHANNEL)->getString(VID_NAME),
        "Grip");
    // The new factor must reach the primary channel, since the companion only shows it in psi.
    EXPECT_EQ(CanSetupSignal(primaryChannelItem(setup->findChannelItem("Grip"))).scaling().multiplier(), 2);
    EXPECT_EQ(messages()[0].signalAt(1).sourceChannelDisplayName(), "Grip");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { install(); }));
}

TEST_F(ModelInstallation, OfTheSameBuildLeavesWhatTheUserChanged) {
    install();
    const uint64_t before = treeHash(*setup);
    install();
    EXPECT_EQ(treeHash(*setup), before);

    CanSetupSignal(setup->findChannelItem("Slip")).setName("Slide");
    CanSetupSignal(setup->findChannelItem("Grip")).setName("Hold");
    messages()[0].setName("To Model");
    messages()[0].signalAt(1).setUnits(UnitID::fromText("pressure:bar"));
    const uint64_t edited = treeHash(*setup);
    // The second round starts from the result of a reinstall, so it would show a change that
    // builds up.
    for (int round = 0; round < 2; ++round) install();
    EXPECT_EQ(treeHash(*setup), edited);
    // The package still calls the signal Grip, but the transmit signal keeps its link to the
    // renamed channel.
    EXPECT_EQ(messages()[0].signalAt(1).sourceChannelDisplayName(), "Hold");
    EXPECT_EQ(messages()[0].signalAt(1).units().unit, "bar");

    // The received signal Slip is called Slide by now, so its old name is free for an unrelated
    // channel. A reinstall must neither fail on that channel nor take it over.
    add(ChannelKind::Scalar, "Slip");
    const uint64_t withSlip = treeHash(*setup);
    install();
    EXPECT_EQ(treeHash(*setup), withSlip) << "Another channel may have the name";
}

TEST_F(ModelInstallation, AgreesWithAnotherToolOnEverySignal) {
    // The Python library canmatrix writes the DBC and prints how it understands the signals
    // itself. The three cover both byte orders, signed and unsigned values, starts inside a byte,
    // and a place behind the first eight bytes, which needs a CAN FD frame.
    const std::string script = R"py(
import sys, canmatrix as c, canmatrix.formats
m = c.CanMatrix()
f = c.Frame('Frame', arbitration_id=c.ArbitrationId(0x18FF0010, extended=True), size=16, is_fd=True)
for n, (start, size, little, signed, factor) in enumerate([(3, 11, True, False, 0.25), (18, 13, False, True, 2), (64, 32, True, True, 1)]):
    f.add_signal(c.Signal('S%d' % n, start_bit=start, size=size, is_little_endian=little, is_signed=signed, factor=factor, offset=n))
m.add_frame(f)
c.formats.dumpp({'': m}, sys.argv[1])
for s in f.signals: print(s.name, s.get_startbit(bit_numbering=1), s.size, int(s.is_little_endian), int(s.is_signed), '%g %g' % (s.factor, s.offset))
)py";
    std::ofstream(folder.path / "write.py") << script;
    const std::string told =
        printedBy("cd " + folder.path.string() + " && /usr/bin/python3 write.py a.dbc 2>/dev/null");
    const std::string dbc = printedBy("cat " + (folder.path / "a.dbc").string());
    // The same text serves both directions, so a transmitted signal takes its value from the
    // received one of the same name and the two can be compared.
    install({.rx = dbc, .tx = dbc});
    ASSERT_EQ(messages().size(), 1u);
    EXPECT_EQ(messages()[0].canId(), quor::CanId::extended(0x18FF0010));
    EXPECT_EQ(messages()[0].payloadLength(), 16);
    std::ostringstream installed;
    for (int index = 0; index < messages()[0].signalCount(); ++index) {
        const CanTransmitSignal sent = messages()[0].signalAt(index);
        // Has to match the script's print, for example "S0 3 11 1 0 0.25 0": name, start bit,
        // length, little-endian, signed, factor and offset.
        installed << sent.sourceChannelDisplayName() << ' ' << sent.startBit() << ' ' << sent.bitLength()
                  << ' ' << !sent.isBigEndian() << ' ' << sent.isSigned() << ' ' << sent.scaling().factor
                  << ' ' << sent.scaling().offset << '\n';
        const CanSetupSignal received(sent.sourceChannel());
        EXPECT_EQ(received.canId(), messages()[0].canId());
        EXPECT_EQ(received.place().bitField(), sent.bits());
        EXPECT_EQ(received.scaling().multiplier(), sent.scaling().factor);
    }
    EXPECT_EQ(installed.str(), told);
}

TEST_F(ModelInstallation, TakesANumberBackThatHasTextsForSingleValues) {
    // Only the value 255 has a text, so Grip still counts as a number and the transmit signal can
    // use it.
    const std::string frame =
        "BO_ 512 Wheels: 8 Model\n SG_ Grip : 0|8@1+ (1,0) [0|0] \"kPa\" Dash\nVAL_ 512 Grip 255 \"SNA\" ;\n";
    install({.rx = frame, .tx = frame});
    EXPECT_EQ(messages()[0].signalAt(0).sourceChannelDisplayName(), "Grip");
}

TEST_F(ModelInstallation, SendsFramesOfTheLengthThatTheirCodeStandsFor) {
    // The DBC gives 12 as the length, which in CAN FD is the code for 24 bytes. The attribute
    // value 1 picks the second entry, StandardCAN_FD. The signal at bit 184 fills byte 23, the
    // last one.
    install({.tx = "BO_ 512 In: 12 Dash\n SG_ Grip : 184|8@1+ (1,0) [0|0] \"\" Model\n"
                   "BA_DEF_ BO_ \"VFrameFormat\" ENUM \"StandardCAN\",\"StandardCAN_FD\";\n"
                   "BA_ \"VFrameFormat\" BO_ 512 1;\n"});
    ASSERT_EQ(messages().size(), 1u);
    EXPECT_EQ(messages()[0].payloadLength(), 24);
}

TEST_F(ModelInstallation, ChangesNothingWhenItFails) {
    install();
    // The names are chosen for the cases below: a_b fits both "a b" and "A-B", as case, spaces and
    // dashes make no difference when a transmit signal looks for its channel.
    add(ChannelKind::Scalar, "Oil"), add(ChannelKind::Scalar, "a b"), add(ChannelKind::Scalar, "A-B");
    {
        const SetupUndoScope scope(*setup, "Receive");
        addCanSource(*setup, "Water", 0);
    }
    const auto frame = [](std::initializer_list<const char*> signals) {
        std::string text = "BO_ 1 F: 8 X\n";
        for (const char* const signal : signals) text += std::string(" SG_ ") + signal + " [0|0] \"\" X\n";
        return text;
    };
    // Pairs a package with a part of its refusal. An empty tx keeps the default message from
    // failing first. In the overlap case oil fills bits 0 to 7 and slip bits 4 to 11, so bit 4 is
    // the first that both use.
    const std::pair<TestPackage, const char*> cases[] = {
        {{.rx = frame({"Oil : 0|8@1+ (1,0)"}), .tx = ""}, "needs a channel named 'Oil'"},
        {{.rx = frame({"Water : 0|8@1+ (1,0)"}), .tx = ""}, "same name as an existing source"},
        {{.rx = frame({"Other : 0|8@1+ (1,0)"})},
         "'grip' in frame 'In' (CAN ID 0x00000200, standard) has no matching"},
        {{.tx = frame({"a_b : 0|8@1+ (1,0)"})}, "numeric channel:\n\na b\nA-B\n\nRename"},
        {{.tx = frame({"oil : 0|8@1+ (0,0)"})}, "multiplexed=0, multiplexor=0, scale factor=0"},
        {{.tx = frame({"oil : 0|8@1+ (1,0)", "slip : 4|8@1+ (1,0)"})},
         "'slip' overlaps signal 'oil' at bit 4"},
        {{.epk = ""}, "has no firmware identity"},
        {{.rx = frame({(std::string(230, 'n') + " : 0|8@1+ (1,0)").c_str()}), .tx = ""}, "is too long"},
        // This mistake is only found after the receive signals have been written.
        {{.tx = frame({"oil : 0|8@1+ (1,0)"}) +
                "BA_DEF_ BO_ \"GenMsgCycleTime\" INT 0 0;\nBA_ \"GenMsgCycleTime\" BO_ 1 -5;\n"},
         "GenMsgCycleTime"},
    };
    for (const auto& [made, text] : cases) EXPECT_THAT(refusal(made), HasSubstr(text));

    // These failures are reported and not thrown: the package is for another display, that setup
    // has no model to reload, and the model installed from memory has no file to reload from. The
    // expression below expects them in this order.
    NewSetup other(DISPLAY_JW24);
    EXPECT_FALSE(
        installPackage(TestPackage().inMemory(), *other.setup, FirmwareStorage::Embedded, false, reporter));
    EXPECT_FALSE(reloadModel(*other.setup, reporter));
    EXPECT_FALSE(reloadModel(*setup, reporter));
    EXPECT_THAT(
        reportOf(reporter),
        testing::MatchesRegex(
            "Selected display[^\n]*\nReloading a JWX[^\n]*\nThe installed JWX Model has no source[^\n]*\n"));
}

TEST_F(ModelInstallation, StoresNoPartOfAPath) {
    Package package = TestPackage().inMemory();
    package.name = std::string(1024, 'n');
    package.sourceFile = "/" + std::string(2000, 'p');
    package.install(*setup);
    // A path that is too long is left out whole, because a shortened one would name another file.
    // The project folder takes the same 2001 characters without loss.
    EXPECT_EQ(modelPackagePath(*setup), "");
    changeProjectLocation(*setup, package.sourceFile);
    EXPECT_EQ(getModelProjectFolder(*setup), package.sourceFile);
}

TEST_F(ModelInstallation, NeverWeakensProtectionByReloadOrUndo) {
    // Without a model there is nothing to protect, so this fails.
    EXPECT_FALSE(setProtection(*setup, true, reporter));
    const auto file = folder.path / "model.jwxmodel";
    ASSERT_TRUE(installPackage(loadPackage(TestPackage().write(file)), *setup, FirmwareStorage::Independent,
                               false, reporter));
    // The file on disk changes under the installed model. The reload must take over its protection
    // but keep the user's choice to store the firmware independently.
    TestPackage{.fields = {{"protected", "true"}}}.write(file);
    ASSERT_TRUE(reloadModel(*setup, reporter));
    EXPECT_FALSE(hasEmbeddedModelFirmware(*setup));
    EXPECT_TRUE(isProtectedModelSource(*modelSources(*setup)[0]));
    EXPECT_TRUE(messages()[0].signalAt(1).item()->getBool(VID_PROTECTED, false));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setProtection(*setup, false, reporter); }));
    // Brings back the protection that the step before had removed.
    history.undo();

    setup->latchProtection();
    // This build does not ask for protection, yet the latch must keep it through the reload and
    // also refuse the user's wish to lift it.
    nextBuild.write(file);
    ASSERT_TRUE(reloadModel(*setup, reporter));
    EXPECT_TRUE(isCanPortProtected(*setup, modelCanPort));
    EXPECT_FALSE(setProtection(*setup, false, reporter));

    // Installing a package afresh, unlike a reload, replaces the model and ends the latch. The
    // latch follows the history, so going back to the protected model also brings it back.
    install();
    EXPECT_FALSE(setup->isProtectionLatched() || messages()[0].isProtected());
    history.undo();
    EXPECT_TRUE(setup->isProtectionLatched());
    history.redo();
    EXPECT_FALSE(setup->isProtectionLatched());
}

} // namespace
