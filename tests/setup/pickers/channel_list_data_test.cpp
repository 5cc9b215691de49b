/*
 * Checks what channel lists and sensors put on the clipboard and what is accepted back. Lists are
 * read by command line programs in three formats, and text that such a program offers is turned
 * into names and channels again. Reading goes into the shared member received, which finds
 * channels in the fixture's setup and has to keep its contents when data is refused.
 */
#include "setup/pickers/channel_list_data.h"

#include <fstream>

#include <gmock/gmock.h>
#include <wx/clipbrd.h>
#include <wx/process.h>
#include <wx/utils.h>

#include "setup/channels/channel_setup.h"
#include "setup/pickers/sensor_clipboard.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/desktop/clipboard_text.h"

using quor::String;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ChannelListsOnClipboard : public WindowTest, protected ChannelSetup {
  protected:
    static void put(wxDataObject* data) {
        const wxClipboardLocker lock;
        // The clipboard takes ownership of the data object, so callers pass one made with new and
        // must not delete it.
        wxTheClipboard->SetData(data);
    }
    static bool take(wxDataObject& data) {
        const wxClipboardLocker lock;
        return wxTheClipboard->GetData(data);
    }
    /// Runs a shell command and returns its output.
    static String run(const char* command) {
        wxArrayString lines;
        // The command is wrapped in single quotes and so must not contain any itself. The call
        // waits for the command but goes on handling events, which lets this process answer when
        // the command asks for its clipboard data.
        EXPECT_EQ(wxExecute(wxString::FromUTF8(std::string("sh -c '") + command + "'"), lines), 0);
        return wxJoin(lines, '\n');
    }

    ChannelListCopyData received{*setup};
};

TEST_F(ChannelListsOnClipboard, AreReadByOtherPrograms) {
    auto* const copied = new ChannelListCopyData(*setup);
    copied->setChannels({&add(ChannelKind::Scalar, "RPM"), &add(ChannelKind::Scalar, "Öl <°C>")});
    put(copied);
    // The option -c 99 keeps the dump on one line, as the 35 bytes expected here would otherwise
    // be split.
    EXPECT_EQ(run("xclip -selection clipboard -o -t QuorTraceNameList | xxd -p -c 99"),
              "0000000002000000030000000052504d0700000001d6006c0020003c00b00043003e00");
    EXPECT_EQ(run("xclip -selection clipboard -o -t UTF8_STRING"), "RPM\nÖl <°C>");
    EXPECT_EQ(run("xclip -selection clipboard -o -t {701A77D5-9905-4626-9EF5-C30B40226F0C} | "
                  "xmllint --xpath \"string(/channel_list/channel[@unified=1][2]/@name)\" -"),
              "Öl <°C>");
}

TEST_F(ChannelListsOnClipboard, FindTheirChannels) {
    UnifiedChannel& rpm = add(ChannelKind::Scalar, "RPM");
    UnifiedChannel& gone = add(ChannelKind::Scalar, "Gone");
    auto* const copied = new ChannelListCopyData(*setup);
    // The same channel goes in twice, as its setup channel and as the unified one, and both come
    // back as they were, in order. The removed channel is missing from the channels and from the
    // names.
    copied->setChannels({rpm.setupChannel(), &gone, &rpm});
    put(copied);
    gone.remove();
    ASSERT_TRUE(take(received));
    EXPECT_THAT(received.channels(), ElementsAre(rpm.setupChannel(), &rpm));
    EXPECT_THAT(received.names(), ElementsAre("RPM", "RPM"));

    // Well-formed data is accepted even if no channel fits it: the name "RPM" exists, but not with
    // this tid, so the list ends up empty.
    const std::string otherKind = R"(<channel_list><channel name="RPM" tid="1"/></channel_list>)";
    EXPECT_TRUE(
        received.SetData(ChannelListCopyData::channelListFormat(), otherKind.size(), otherKind.data()));
    EXPECT_THAT(received.channels(), IsEmpty());
}

TEST_F(ChannelListsOnClipboard, TakeTextsOfOtherPrograms) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Öl");
    const TemporaryFolder folder;
    const std::string file = folder.path / "names";
    // Commas and line breaks separate names, blanks around them are cut and empty parts dropped,
    // while the space inside "Gear 1" stays. The temporary stream is closed at the end of the
    // statement, before xclip reads the file.
    std::ofstream(file) << "Speed, ,, Öl\r\n\t Gear 1 \n";
    // xclip stays in the background to serve the text. Without the redirection it would keep the
    // output pipe open, and run() would go on waiting.
    run(("xclip -selection clipboard -t UTF8_STRING " + file + " >/dev/null").c_str());
    // Waits for the other program's text, as the toolkit reports an error if the owner of the clipboard
    // changes during a read.
    EXPECT_TRUE(runUntil(
        [] { return run("xclip -selection clipboard -o -t UTF8_STRING").StartsWith(String("Speed")); }));
    ASSERT_TRUE(take(received));
    EXPECT_THAT(received.names(), ElementsAre("Speed", "Öl", "Gear 1"));
    EXPECT_THAT(received.channels(), ElementsAre(&oil));
}

TEST_F(ChannelListsOnClipboard, RefuseDamagedData) {
    received.setChannels({&add(ChannelKind::Scalar, "RPM")});
    // Explicit lengths are needed where the bytes contain zeros, as a string built from the bare
    // literal would end at the first one.
    const struct {
        wxDataFormat format;
        std::string bytes;
    } damaged[] = {
        {NameListClipboardData::nameListFormat(), ""},
        {NameListClipboardData::nameListFormat(), std::string("\0\0\0\0\xFF\xFF\xFF\xFF", 8)},
        {NameListClipboardData::nameListFormat(), std::string("\0\0\0\0\1\0\0\0\xFF\xFF\xFF\xFF\1a", 14)},
        {ChannelListCopyData::channelListFormat(), "<channel_list><channel"},
        {ChannelListCopyData::channelListFormat(), "<channel_list><channel tid=\"x\"/></channel_list>"},
    };
    // Refused data must leave the earlier "RPM" in place, so a list may be replaced only after all
    // of the data has been read.
    for (const auto& [format, bytes] : damaged) {
        EXPECT_FALSE(received.SetData(format, bytes.size(), bytes.data())) << bytes;
        EXPECT_THAT(received.names(), ElementsAre("RPM"));
        EXPECT_EQ(received.channels().size(), 1);
    }
    const std::string newer("\1\0\0\0\1\0\0\0?", 9);
    // Unlike the damaged data this is accepted, and it replaces "RPM" with an empty list. A result
    // of true therefore does not promise any names.
    EXPECT_TRUE(received.SetData(NameListClipboardData::nameListFormat(), newer.size(), newer.data()));
    EXPECT_THAT(received.names(), IsEmpty());
}

TEST_F(ChannelListsOnClipboard, SensorsComeBackWhereTheirKindIsTaken) {
    UnifiedChannel& scalar = add(ChannelKind::Scalar, "RPM");
    constexpr uint16_t conversions[] = {TID_FUNCTION, TID_SCALAR};
    constexpr uint16_t texts[] = {TID_BIT_STRING};
    // Returns the message of the refusal, or "none" if the sensor was read, so one comparison
    // covers both outcomes.
    const auto refusal = [](std::span<const uint16_t> accepted) {
        try {
            readSensorFromClipboard(accepted);
            return String("none");
        } catch (const quor::Exception& error) {
            return error.message();
        }
    };
    ASSERT_TRUE(copySensorToClipboard(*scalar.item()));
    EXPECT_TRUE(scalar.sensorItem()->areValuesEqual(readSensorFromClipboard(conversions).item));
    EXPECT_EQ(refusal(texts), "Can't paste sensor of this type.");
    qwx::setClipboardText("<velmora");
    EXPECT_EQ(refusal(conversions), "Clipboard does not appear to contain valid sensor data.");
    qwx::setClipboardText("RPM");
    EXPECT_EQ(refusal(conversions), "Can't paste sensor of this type.");

    // A channel without a sensor to copy gives false and leaves the clipboard alone, so the text
    // set before is still there.
    EXPECT_FALSE(copySensorToClipboard(*add(ChannelKind::Numeric, "Plain").item()));
    EXPECT_EQ(qwx::clipboardText(), String("RPM"));
}

} // namespace
