/*
 * Imports one DBC file after another into a setup and checks which signals the channels that refer
 * to the first file's signals read in the end. A short notation becomes DBC text and a table of
 * places. The text is imported, readers are put on the resulting channels, and after edits, clears
 * and more imports a reader's source is looked up in the table. The result is a word such as
 * "FL.Press", or "-". These steps share one setup, so the readers must be added after the first
 * import and before the last.
 */
#include <map>
#include <sstream>

#include "can/database/database_setup.h"
#include "can/database/protected_can_file.h"
#include "can/receive/received_channels.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/channel_links.h"
#include "setup/model/item_references.h"
#include "setup/store/can_identifiers.h"

using quor::String;

namespace {

using Names = std::vector<String>;

// Spaces stay in the parts: "Clear > 1 E Oil" gives "Clear " and " 1 E Oil" at ">". An empty text
// gives no part at all, and a separator at the very end adds none.
std::vector<std::string> split(const std::string& text, char separator) {
    std::istringstream stream(text);
    std::vector<std::string> parts;
    for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
    return parts;
}

/// A DBC file, written as "1 FL Press Temp, 2 FR Press": identifiers, messages and their signals. Each signal
/// has the next byte of its message; "." leaves one out. A signal "=Gear" has texts for its numbers.
struct File {
    // Turns "1 FL Press Temp" into message 1 with Press at bit 0 and Temp at bit 8, and notes {1,
    // 0} as "FL.Press" and {1, 8} as "FL.Temp". A message is 8 bytes long, so it has room for
    // eight signals.
    explicit File(const std::string& content) {
        std::string texts;
        for (const std::string& message : split(content, ',')) {
            std::istringstream words(message);
            std::string id, name;
            words >> id >> name;
            text += "BO_ " + id + " " + name + ": 8 X\n";
            int bit = 0;
            // The loop header moves the bit on, so a "." that is skipped below still takes its
            // byte: in "1 E . Revs" the signal Revs is at bit 8, as it is in "1 E Oil Revs".
            for (std::string signal; words >> signal; bit += 8) {
                if (signal == ".") continue;
                if (signal.front() == '=') {
                    signal.erase(0, 1);
                    texts += "VAL_ " + id + " " + signal + " 0 \"Off\" 1 \"On\" ;\n";
                }
                text += " SG_ " + signal + " : " + std::to_string(bit) + "|8@1+ (1,0) [0|0] \"\" X\n";
                signals[{std::stoi(id), bit}] = name + "." + signal;
            }
        }
        text += texts;
    }

    /// Returns the signal that the file has where the channel reads. "-" if there is none.
    std::string signalOf(const SetupItem& source) const {
        const auto open = readCanId(source, canOutputId), secret = readCanId(source, protectedCanId);
        const std::optional<CanDbcData> place = CanDbcData::read(const_cast<SetupItem*>(&source));
        // Identifier and start bit decide alone, so a source of another length or byte order at
        // the same place counts as the same signal.
        const auto found = signals.find({int((open ? open : secret)->number()), place->startBit});
        return found == signals.end() ? "-" : found->second;
    }

    std::string text;
    std::map<std::pair<int, int>, std::string> signals;
};

class NextDatabases : public testing::Test, protected DatabaseSetup {
  protected:
    NextDatabases() { answer = {Choice::Replace, true}; }

    void importFile(const File& file, ImportDbcMode mode, bool isSecret) {
        importFile(file, mode, isSecret, setup);
    }
    // The setup is a parameter because the same file also goes into the copy from saveAndOpen(). A
    // secret file goes over the disk and is loaded by its path; an open one is handed over as
    // text.
    void importFile(const File& file, ImportDbcMode mode, bool isSecret,
                    const std::shared_ptr<::Setup>& into) {
        ImportDbcModel model;
        if (isSecret) {
            writeProtectedCanFile(pathOf("secret.dbc"), file.text);
            model.load(pathOf("secret.dbc"));
        } else {
            model.loadText(file.text, "test.dbc");
        }
        ImportDbc(model, 0, mode, UserTask(nullptr, "Import", into), resolver()).run();
    }
    /// Gives each channel of a port a reader, or only the one with this name. Returns the readers' names.
    Names readAll(const String& wanted = {}, uint32_t portNumber = 0) {
        // Signals are visited in the order of the port, and the names keep it, so the words of
        // whatTheyRead() stand in the same order.
        Names readers;
        edit([&] {
            for (const CanSetupSignal& each : port(portNumber).signals()) {
                if (each.isPredefined() || (!wanted.empty() && each.name() != wanted)) continue;
                // The name is fixed here: the reader of a channel renamed to "Right" stays "Reader
                // of Right", whatever later imports do to that channel.
                readers.push_back("Reader of " + each.name());
                addChannel(*setup, ChannelKind::Scalar, readers.back())
                    ->setReference(RID_INPUT,
                                   each.unifiedChannel()->firstMatching(ChannelFlag::Numeric)->item());
            }
        });
        return readers;
    }
    std::shared_ptr<::Setup> saveAndOpen() const {
        const String path = pathOf("saved.jw6.qvn");
        setup->saveCopy(path);
        return ::Setup::openShared(path);
    }
    // Gives a word for each reader, in the order of the names. "-" stands for two outcomes: the
    // reader has no reference, or its source is where the file has no signal.
    static std::string whatTheyRead(const ::Setup& setup, const Names& readers, const File& file) {
        std::string told;
        for (const String& reader : readers) {
            // Found by name and not by a kept item, so that it works in the opened copy as well as
            // in the first setup.
            const auto channel = setup.findChannelItem(reader)->getReference(RID_INPUT);
            told += (told.empty() ? "" : " ") + (channel ? file.signalOf(*getRootSourceItem(channel)) : "-");
        }
        return told;
    }
};

/// A maker's next file replaces the last one. Whoever reads a channel gets the same signal as before, or
/// none: a wrong one is worse.
TEST_F(NextDatabases, BringReadersTheirOwnSignalOrNone) {
    // Four signals share a name, so their channels are numbered: "Press" is that of FL, "Press
    // (1)" of FR and "Press (2)" of RL. Revs is the one name that occurs once.
    const std::string tyres = "1 FL Press, 2 FR Press, 3 RL Press, 4 RR Press, 7 E Revs";
    // Gives a function for later, as the channel does not exist before the first file is imported.
    // The names are captured by value because rename() has returned by then.
    const auto rename = [this](const char* from, const char* to) {
        return [=, this] { signal(from).setName(to); };
    };
    const auto nothing = [] {};
    const struct {
        const char* what;
        std::string before;
        // Runs after the first import and before the readers are added.
        std::function<void()> edit;
        std::string next;       ///< one file, or several with ">" between them; "Clear" is the command
        const char* read;       ///< by the readers of the first file's signals, in their order
        // Without message names, the four signals called Press are hard to tell apart. After a
        // clear none of them is expected, while Revs is still found.
        const char* secretRead; ///< the same if the names of messages are secret; null for the same signals
        String onlyRead{};      ///< the only channel that has a reader; empty for all channels
    } cases[] = {
        // Messages
        {"a tyre has gone, and a gearbox has come", tyres, nothing,
         "1 FL Press, 3 RL Press, 4 RR Press, 7 E Revs, 9 Box Press", "FL.Press - RL.Press RR.Press E.Revs",
         "- - - - E.Revs"},
        {"the first tyre has gone, and a gearbox is ahead", tyres, nothing,
         "9 Box Press, 2 FR Press, 3 RL Press, 4 RR Press, 7 E Revs", "- FR.Press RL.Press RR.Press E.Revs",
         "- - - - E.Revs"},
        {"a tyre has gone", tyres, nothing, "1 FL Press, 3 RL Press, 4 RR Press, 7 E Revs",
         "FL.Press - RL.Press RR.Press E.Revs", nullptr},
        {"all have new names, and a new one is ahead", tyres, rename("Press (1)", "Right"),
         "9 Air Press, 1 TyreFL Press, 2 TyreFR Press, 3 TyreRL Press, 4 TyreRR Press, 7 Engine Revs",
         "TyreFL.Press TyreFR.Press TyreRL.Press TyreRR.Press Engine.Revs", nullptr},
        {"all have new names, and their neighbours' identifiers", tyres, rename("Press (1)", "Right"),
         "2 TyreFL Press, 3 TyreFR Press, 4 TyreRL Press, 5 TyreRR Press, 8 Engine Revs",
         "- - - - Engine.Revs", nullptr},
        {"all have other identifiers", tyres, rename("Press (1)", "Right"),
         "2 FL Press, 3 FR Press, 4 RL Press, 5 RR Press, 8 E Revs",
         "FL.Press FR.Press RL.Press RR.Press E.Revs", "- - - - E.Revs"},
        {"two have exchanged their identifiers", "1 A Status Volt, 2 B Status Amp", nothing,
         "2 A Status Volt, 1 B Status Amp", "A.Status A.Volt B.Status B.Amp", "- A.Volt - B.Amp"},
        {"the same, with new names", "1 A Status Volt, 2 B Status Amp", nothing,
         "2 New_A Status Volt, 1 New_B Status Amp", "- New_A.Volt - New_B.Amp", nullptr},
        {"one has a new name, and another one with the same signal has gone", "1 A Status Volt, 2 B Status",
         rename("Status", "Mine"), "1 New_A Status Volt", "New_A.Status New_A.Volt -", nullptr},
        {"another one has the identifier of one that has gone", "1 E Oil, 2 F Fuel", nothing,
         "1 E Oil, 2 G Temp", "E.Oil -", nullptr},

        // Signals
        {"at other bits", "1 E SW_Brake Revs", rename("SW_Brake", "Brake"), "1 E Revs SW_Brake",
         "E.SW_Brake E.Revs", nullptr},
        {"in another message, after a split", "1 E SW_Brake Revs", rename("SW_Brake", "Brake"),
         "1 E . Revs, 2 F SW_Brake", "F.SW_Brake E.Revs", nullptr},
        {"in a renamed message", "1 E SW_Brake", rename("SW_Brake", "Brake"), "1 F SW_Brake", "F.SW_Brake",
         nullptr},
        {"of another device, for a channel with another name", "1 Pump Voltage", rename("Voltage", "Pump"),
         "2 Fan Voltage", "-", nullptr},
        {"of another device, or of the same one with another name", "1 Pump Voltage", nothing,
         "2 Fan Voltage", "Fan.Voltage", nullptr},
        {"repeated", "1 Pump Voltage", nothing, "2 Fan Voltage, 3 Light Voltage", "-", nullptr},
        {"corrected by the user", "1 E SW_Brake Revs",
         [&] {
             // The next file has this signal at bit 0 again. A source left at bit 40 would give
             // "-", so the import must put the signal's own place back.
             signal("SW_Brake").setName("Brake");
             signal("Brake").place().setBitOffset(40);
             signal("Brake").place().setBitLength(4);
         },
         "1 E SW_Brake Revs", "E.SW_Brake E.Revs", nullptr},
        {"moved to another message by the user", "1 E SW_Brake Revs",
         [&] {
             signal("SW_Brake").setName("Brake");
             signal("Brake").setCanId(quor::CanId(5));
         },
         "1 E SW_Brake Revs", "- E.Revs", nullptr},

        // Files that come later
        {"back, after a file without it", "1 E Oil Revs", nothing, "1 E . Revs > 1 E Oil Revs",
         "E.Oil E.Revs", nullptr},
        {"back, after a file without tyres", tyres, nothing, "7 E Revs > 1 FL Press, 7 E Revs",
         "FL.Press - - - E.Revs", "- - - - E.Revs"},
        {"only a gearbox, after a file without tyres", tyres, nothing, "7 E Revs > 9 Box Press, 7 E Revs",
         "- - - - E.Revs", nullptr},
        {"back, after a file without one tyre", tyres, nothing,
         "1 FL Press, 3 RL Press, 4 RR Press, 7 E Revs > " + tyres,
         "FL.Press FR.Press RL.Press RR.Press E.Revs", "FL.Press - RL.Press RR.Press E.Revs"},
        {"back, while the other one has gone from its message", "1 FL Temp Press, 2 FR Temp Press", nothing,
         "1 FL . Press, 2 FR Temp Press > 1 FL Temp Press, 2 FR . Press", "FL.Temp FL.Press - FR.Press",
         "- - FL.Temp -"},

        // Files for a page that was cleared
        {"the same", tyres, nothing, "Clear > " + tyres, "FL.Press FR.Press RL.Press RR.Press E.Revs",
         "- - - - E.Revs"},
        {"the same, with names of the user", tyres, rename("Press (2)", "RearLeft"), "Clear > " + tyres,
         "FL.Press FR.Press RL.Press RR.Press E.Revs", "- - - - E.Revs"},
        {"the same, in another order, for one reader", tyres, nothing,
         "Clear > 4 RR Press, 3 RL Press, 1 FL Press, 2 FR Press", "RL.Press", "-", "Press (2)"},
        {"the same, for the reader of the first", tyres, nothing,
         "Clear > 4 RR Press, 3 RL Press, 1 FL Press, 2 FR Press", "FL.Press", "-", "Press"},
        {"the same, for readers in other units", tyres,
         [&] {
             UnifiedChannel& press = *signal("Press (1)").unifiedChannel();
             press.setSensorUnits({"bar", "pressure"});
             press.overrideDisplayUnits({"kPa", "pressure"});
         },
         "Clear > " + tyres, "FL.Press FR.Press RL.Press RR.Press E.Revs", "- - - - E.Revs"},
        {"the same, with texts whose numbers are read", "1 A =Status, 2 B =Status", nothing,
         "Clear > 2 B =Status, 1 A =Status", "A.Status B.Status", "- -"},
        {"without one tyre", tyres, nothing, "Clear > 1 FL Press, 3 RL Press, 4 RR Press, 7 E Revs",
         "FL.Press - RL.Press RR.Press E.Revs", "- - - - E.Revs"},
        {"of another car", tyres, nothing, "Clear > 9 Box Press, 7 E Revs", "- - - - E.Revs", nullptr},
        {"with the signal in another message", "1 E Oil", nothing, "Clear > 2 F Oil", "F.Oil", nullptr},
        {"with an unread signal of the same name ahead", "1 A Volt, 2 B Volt", rename("Volt (1)", "Pump"),
         "Clear > 3 C Volt", "- -", "C.Volt -"},
        {"with another signal ahead that is called as the user's channel", "1 E Revs", rename("Revs", "RPM"),
         "Clear > 2 Box RPM, 1 E Revs", "E.Revs", "Box.RPM"},
        {"with another signal that is called as the user's channel", "1 E Oil", rename("Oil", "Sump"),
         "Clear > 2 F Sump", "F.Sump", nullptr},
    };
    // Each case runs three times. The mode applies to the last file alone, and earlier ones use
    // Replace, so an added file must lead to the same signals as a replacing one.
    const struct {
        const char* what;
        ImportDbcMode mode;
        bool isSecret;
    } ways[] = {{"", ImportDbcMode::Replace, false},
                {", added", ImportDbcMode::Import, false},
                {", secret", ImportDbcMode::Replace, true}};
    for (const auto& each : cases)
        for (const auto& [what, mode, isSecret] : ways) {
            SCOPED_TRACE(std::string(each.what) + what);
            importFile(File(each.before), ImportDbcMode::Replace, isSecret);
            each.edit();
            const Names readers = readAll(each.onlyRead);
            std::vector<std::string> next = split(each.next, '>');
            // Must be built before pop_back() takes its text out of the list. With no ">" the list
            // is then empty and the loop does nothing.
            const File last(next.back());
            for (next.pop_back(); const std::string& content : next) {
                // The space is the one before ">", which split() keeps.
                if (content == "Clear ")
                    EXPECT_TRUE(
                        isOneUndoStep(*setup, [&] { edit([&] { clearReceivedSignals(*setup, 0); }); }));
                else
                    importFile(File(content), ImportDbcMode::Replace, isSecret);
            }
            // The copy is taken before the last file comes, so that both setups face that file
            // with the same channels and readers.
            const std::shared_ptr<::Setup> opened = saveAndOpen();
            const std::string expected = isSecret && each.secretRead ? each.secretRead : each.read;
            importFile(last, mode, isSecret);
            EXPECT_EQ(whatTheyRead(*setup, readers, last), expected);
            importFile(last, mode, isSecret, opened);
            EXPECT_EQ(whatTheyRead(*opened, readers, last), expected) << "saved and opened before";
            // The same file once more must leave the setup as it is. Undoing all steps afterwards
            // takes away this run's channels and readers, so that the next one starts anew.
            EXPECT_TRUE(changesNothing(*setup, [&] { importFile(last, mode, isSecret); }));
            while (history.canUndo()) history.undo();
        }
}

/// Two devices of the same kind are on a bus each.
TEST_F(NextDatabases, BringEachPortItsOwnSignal) {
    // The same text goes to both ports, so name, message and identifier agree and the port is all
    // that tells the two signals apart.
    const std::string device = File("1 Diag Volt").text;
    std::vector<String> readers;
    for (const uint32_t each : {0, 1}) {
        import(device, each, ImportDbcMode::Replace);
        readers.push_back(readAll({}, each).front());
    }
    // The rounds follow each other without undo. With {0}, the reader on port 1 must keep its
    // signal although port 0 is cleared and filled again.
    for (const std::vector<uint32_t>& ports : {std::vector<uint32_t>{0}, {1}, {0, 1}, {1, 0}})
        for (const ImportDbcMode mode : {ImportDbcMode::Import, ImportDbcMode::Replace}) {
            // All ports of the round are cleared before the first import: with {1, 0}, the file
            // for port 1 comes while both are empty and must not serve the reader of port 0.
            for (const uint32_t each : ports) clearReceivedSignals(*setup, each);
            for (const uint32_t each : ports) import(device, each, mode);
            for (int each = 0; each < 2; ++each)
                EXPECT_EQ(getCanPort(setup->findChannelItem(readers[each])), each) << ports.front();
        }
    EXPECT_TRUE(asked.empty());
}

/// The same on one bus, where their messages have other identifiers.
TEST_F(NextDatabases, BringEachDeviceOfAKindItsOwnSignal) {
    answer = {Choice::Rename, true};
    const std::string left = File("1 Diag Volt").text, right = File("2 Diag Volt").text;
    import(left);
    import(right);
    const Names readers = readAll();
    // The third case leaves the left device out, and its reader must not fall back on the signal
    // of the right one.
    const std::pair<std::vector<std::string>, const char*> cases[] = {{{left, right}, "Left.Volt Right.Volt"},
                                                                      {{right, left}, "Left.Volt Right.Volt"},
                                                                      {{right}, "- Right.Volt"}};
    for (const auto& [files, read] : cases) {
        clearReceivedSignals(*setup, 0);
        for (const std::string& each : files) import(each);
        // Left and Right are names for this check alone: signalOf() goes by identifier and bit, so
        // 1 is told as Left and 2 as Right although both files call their message Diag.
        EXPECT_EQ(whatTheyRead(*setup, readers, File("1 Left Volt, 2 Right Volt")), read) << files.front();
    }
}

/// Two devices on one bus have a file each, and the second one is imported beside the first.
TEST_F(NextDatabases, LeaveOtherDevicesTheirSignals) {
    // In the third case Volt is in both files. The second has it in message 3, where the first has
    // nothing, so "-" is expected for its reader.
    const struct {
        const char *what, *first, *second, *read; ///< by the readers of the first one
    } cases[] = {
        {"nothing in common", "1 E Oil Revs, 2 F Fuel", "3 Box Gear Press", "E.Oil E.Revs F.Fuel"},
        {"an identifier by chance", "1 E Oil Revs, 2 F Fuel", "1 Box Gear Press", "E.Oil E.Revs F.Fuel"},
        {"an identifier and a replaced signal", "1 E Oil Revs, 2 F Volt", "1 Box Gear Press, 3 Lid Volt",
         "E.Oil E.Revs -"},
    };
    for (const auto& [what, first, second, read] : cases) {
        SCOPED_TRACE(what);
        import(File(first).text);
        const Names readers = readAll();
        for (int round = 0; round < 2; ++round) import(File(second).text);
        EXPECT_EQ(whatTheyRead(*setup, readers, File(first)), read);
        while (history.canUndo()) history.undo();
    }
}

} // namespace
