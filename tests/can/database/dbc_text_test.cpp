/*
 * Checks how DBC texts turn into a `Database` and back. Most tests feed a short text to `read`,
 * then look at the networks, messages and signals that came out, or at the line numbers and faults
 * passed to the `report` callback. `written` takes the opposite way through a `Writer`, so that
 * reading and writing can be checked against each other. The `DbcFiles` tests go further: they
 * turn what was read into a Python script, which compares it with what canmatrix reads from the
 * same file. The tests share no state, as each fills its own databases.
 */
#include <sstream>

#include "can/database/database_setup.h"
#include "can/database/dbc_parsers.h"
#include "can/database/dbc_reader.h"
#include "can/database/dbc_writer.h"
#include "framework/base/hex.h"
#include "framework/base/shortest_text.h"
#include "framework/base/text_encoding.h"
#include "framework/services/files.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using namespace sdb;
using namespace sdb::dbc;

namespace {

// Collects the database before writing, since the writer has nothing else to write from. Without
// `asUtf8` the text has one byte per character: "é" becomes \xE9, and "Ω", which has no such byte,
// becomes "_".
std::string written(const Database& database, bool asUtf8 = false) {
    Writer writer;
    writer.utf8Output = asUtf8;
    writer.collect(database);
    std::ostringstream text;
    EXPECT_TRUE(writer.write(text));
    return text.str();
}

// Takes the first message of the last network, so the database must have a network and that
// network a message. The result is a reference into the database and must not outlive it.
Message& firstMessage(Database& database) {
    return database.networks.back().messages.front();
}

// An attribute's value is compared with its definition when the list has no entry of that name
// yet. Later values replace the entry unchecked.
TEST(DbcDatabase, ChecksOnlyTheFirstValueOfAnAttribute) {
    const AttributeDef sendType{"Send", ObjectType::Message,   {AttributeType::Enum}, {},
                                {},     {"Cyclic", "IfActive"}};
    const AttributeDef empty{"Empty", ObjectType::Message, {AttributeType::Enum}};
    const AttributeDef text{"Text", ObjectType::Message, {AttributeType::String}};
    // `sendType` has two values, so its indexes are 0 and 1, and both 5 and -1 are out of range.
    // Parsing "2" doesn't fail by itself: it gives a string, which is refused when it is set.
    const std::tuple<const AttributeDef&, AttributeValue, const char*> refused[] = {
        {sendType, AttributeValue::ofInt(5), "AttributeValue int out of range for enum values"},
        {sendType, AttributeValue::ofInt(-1), "AttributeValue int out of range for enum values"},
        {sendType, sendType.parseValue("2"), "AttributeValue string not found in enum values"},
        {sendType, AttributeValue::ofFloat(1),
         "AttributeValue must be of type Enum or String for AttributeDef with enum values"},
        {empty, AttributeValue::ofString("x"), "AttributeDef has no enum values defined"},
        {text, AttributeValue::ofInt(1), "AttributeValue type does not match AttributeDef type"}};
    AttributeList list;
    // The cases can share one list because a refused value leaves no entry behind. If one stayed,
    // the next value for "Send" would pass without a check.
    for (const auto& [definition, value, reason] : refused)
        EXPECT_EQ(messageThrownBy<std::logic_error>([&] { list.set(definition, value); }), reason);
    EXPECT_TRUE(list.entries().empty());

    // A text is stored along with its place among the enum values: "IfActive" is the second one,
    // so its index is 1.
    list.setString(sendType, "IfActive");
    EXPECT_EQ(*list.find("Send"), AttributeValue::ofEnum("IfActive", 1));
    // The entry exists by now, so even a float is taken for an enum. Converting it to an integer
    // cuts off the fraction: 99.9 gives 99, not 100.
    list.set(sendType, AttributeValue::ofFloat(99.9));
    EXPECT_EQ(list.find("Send")->toInteger(), 99);
}

// Setting the frame format of a message extends the enum definition where it lacks the value.
// "ExtendedCAN_FD" goes to index 15 if the list is shorter than that or has "reserved" there. If
// other names fill indexes 0 to 15, they keep their places and the new value gets 19.
TEST(DbcDatabase, GivesFrameFormatsTheirUsualIndexes) {
    using Texts = std::vector<std::string>;
    const std::pair<Texts, int64_t> cases[] = {{{}, 15},
                                               {{"StandardCAN", "ExtendedCAN"}, 15},
                                               {Texts(16, "reserved"), 15},
                                               {Texts(16, "J1939"), 19}};
    for (const auto& [known, index] : cases) {
        Database database;
        database.attributeDef(ObjectType::Message, "VFrameFormat", AttributeType::Enum).enumValues = known;
        Message& message = database.addNetwork().addMessage();
        // The format depends on both the kind of CAN ID and the FD flag, so both are set before
        // the attribute is looked at. An extended ID is marked by bit 31 of `id`: 0x123 becomes
        // 0x80000123.
        message.setCanId(quor::CanId::extended(0x123));
        message.setCanFd(true);
        EXPECT_EQ(message.id, 0x80000123);
        EXPECT_EQ(*message.attributes.find("VFrameFormat"), AttributeValue::ofEnum("ExtendedCAN_FD", index));
        message.setBitRateSwitch(true);
        EXPECT_EQ(message.attributes.find("CANFD_BRS")->text, "0");
    }
}

// The message has no `BA_` line of its own, so its cycle time and its being CAN FD can come from
// nowhere but the `BA_DEF_DEF_` defaults. Its number 2147483939 is 0x80000123, which is the
// extended CAN ID 0x123.
TEST(DbcDatabase, TakesDefaultsForCycleTimeAndFrameFormat) {
    Database database;
    ASSERT_TRUE(read(database,
                     "BO_ 2147483939 Frame: 64 ECU\n"
                     "BA_DEF_ BO_ \"GenMsgCycleTime\" FLOAT 0 0;\nBA_DEF_DEF_ \"GenMsgCycleTime\" 100;\n"
                     "BA_DEF_ BO_ \"VFrameFormat\" ENUM \"StandardCAN\", \"ExtendedCAN_FD\";\n"
                     "BA_DEF_DEF_ \"VFrameFormat\" ExtendedCAN_FD;"));
    Message& message = firstMessage(database);
    EXPECT_TRUE(message.isCanFd());
    EXPECT_EQ(message.cycleTimeMs(), 100u);
    // The codes don't rise evenly with the time: no cycle time (0) gives 8, while 1 ms gives 3 and
    // 5000 ms gives 9. 15 and 35 show that times between the round ones get a code too.
    for (const auto& [time, code] : {std::pair{0, 8}, {1, 3}, {15, 4}, {35, 5}, {100, 6}, {5000, 9}}) {
        message.attributes.set(message.cycleTimeDef(), AttributeValue::ofFloat(time));
        EXPECT_EQ(message.transmitRateCode(), code) << time;
    }
    // A cycle time has to be a whole number of milliseconds from 0 to below 2^31. The value 1 <<
    // 31 is the first one above that range.
    const std::pair<AttributeValue, const char*> refused[] = {
        {AttributeValue::ofFloat(12.5), "GenMsgCycleTime 12.5 ms."},
        {AttributeValue::ofInt(-1), "GenMsgCycleTime -1 ms."},
        {AttributeValue::ofInt(1LL << 31), "GenMsgCycleTime 2147483648 ms."},
        {AttributeValue::ofString("fast"), "a non-numeric GenMsgCycleTime."}};
    for (const auto& [value, reason] : refused) {
        // Integers and a string can be put into this FLOAT attribute because the loop above has
        // already given it an entry, and later values aren't checked. The faulty value is
        // therefore found when the cycle time is asked for.
        message.attributes.set(message.cycleTimeDef(), value);
        const std::string text = messageThrownBy<quor::Exception>([&] { message.cycleTimeMs(); });
        // The exception names the CAN ID without the bit that marks it as extended, hence
        // 0x00000123.
        EXPECT_TRUE(text.starts_with(std::string("CAN frame 'Frame' (CAN ID 0x00000123) has ") + reason))
            << text;
    }
}

// Nodes hold pointers to the messages they send, and selection is kept at signals, messages and
// networks alike. A change in one place has to be carried to the others.
TEST(DbcDatabase, KeepsSendersAndSelectionsTogether) {
    Database database;
    read(database, engineDbc);
    Network& network = database.networks.front();
    Message& engine = network.messages.front();
    engine.setTransmitter("Other");
    // Setting the same sender again must not enter the message twice: the node's list is compared
    // with a list of exactly one pointer.
    engine.setTransmitter("Other");
    EXPECT_TRUE(network.findNode("ECU")->messages.empty());
    EXPECT_EQ(network.findNode("Other")->messages, std::vector{&engine});

    // "Wheels" has no real sender, so it belongs to the node called `noNodeName` and is unselected
    // with it. "Engine" is still selected, which keeps the network selected.
    network.findNode(noNodeName)->setSelected(false);
    EXPECT_TRUE(network.selected);
    // Selection goes upwards in both directions: when its last signal is unselected, the message
    // follows, and then the network. Selecting "Oil" again brings back its message, but not
    // "Wheels".
    for (Signal& signal : engine.signals) signal.setSelected(false);
    EXPECT_FALSE(engine.selected || network.selected);
    engine.findSignal("Oil")->setSelected(true);
    EXPECT_EQ(database.selectedMessages(), std::vector<const Message*>{&engine});
    // The node must drop its pointer when the message is removed, or it would point to a message
    // that is gone.
    network.removeMessage(engine);
    EXPECT_TRUE(network.findNode("Other")->messages.empty());
}

// The expected properties name just what differs from the defaults, and the whole struct is
// compared. A part that a line lacks must therefore leave its default untouched.
TEST(DbcText, ReadsSignalsWithWhateverTheyHave) {
    // In "@0-" the digit 0 means big-endian and the minus means signed; the start bit stays as it
    // is written. "m3M" is multiplexed by the value 3 and a multiplexor as well, whereas "m"
    // without a number counts as a plain multiplexor. 1e999 is too large for a double and becomes
    // infinity.
    const std::pair<const char*, SignalProperties> cases[] = {
        {"SG_ Speed M : 7|16@0- (0.01,-5) [0|655.35] \"km/h\"  A , B\r",
         {.name = "Speed",
          .startBit = 7,
          .length = 16,
          .bigEndian = true,
          .isSigned = true,
          .isMultiplexor = true,
          .factor = 0.01,
          .offset = -5,
          .maximum = 655.35,
          .unit = "km/h",
          .receivers = {"A", "B"}}},
        {"SG_ Inner m3M : 8|4@1+ (+1E-3,1e999)",
         {.name = "Inner",
          .startBit = 8,
          .length = 4,
          .isMultiplexor = true,
          .isMultiplexed = true,
          .factor = 0.001,
          .offset = HUGE_VAL,
          .multiplexValue = 3}},
        {"SG_ Small m : 6|2@1+", {.name = "Small", .startBit = 6, .length = 2, .isMultiplexor = true}},
        {"SG_ Bare: 1|2", {.name = "Bare", .startBit = 1, .length = 2}}};
    for (const auto& [line, signal] : cases) EXPECT_EQ(parseSignal(line)->signal, signal) << line;
    // Both statements begin with the keyword of another one, `SG_` and `VAL_`. The parsers must
    // compare the whole keyword, or they would take these lines for their own.
    EXPECT_FALSE(parseSignal("SG_MUL_VAL_ 1 a b 0-0;"));
    EXPECT_FALSE(parseValueDescriptions("VAL_TABLE_ Gears 0 \"N\";"));
    // A length above 65535 has to throw. If it were just cut to 16 bits, 70000 would become 4464
    // unnoticed.
    EXPECT_THROW(parseMessage("BO_ 1 Long: 70000 ECU"), narrow_cast_error);
}

// Backslashes are kept as they are unless the text has an escaped quote, so a path such as C:\new
// survives.
TEST(DbcText, UnescapesOnlyTextsWithAnEscapedQuote) {
    // In the second case \" turns on unescaping: \n becomes a line break, and the unknown \q is
    // dropped altogether. In the third, the quote after two backslashes still counts as escaped
    // and doesn't end the text. In "open\" the last quote is escaped, so nothing closes the text
    // and there is no result.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {R"("a\nb")", R"(a\nb)"}, {R"("a\n\"b\qc")", "a\n\"bc"},
        {R"("\\"x")", R"(\"x)"},  {R"("")", ""},
        {R"("open\")", {}},       {"bare", {}}};
    for (const auto& [text, meant] : cases) EXPECT_EQ(Cursor(text).readQuotedString(), meant) << text;
}

// Attributes, comments and value texts may stand before the messages and definitions they refer
// to, so they have to be held back until the whole text is read. If two messages have the same
// number, the first one gets them.
TEST(DbcText, AppliesStatementsAtTheEndToTheFirstMatch) {
    Database database;
    // The text mixes line ends and encodings on purpose: one unit has a single byte for the degree
    // sign, the other has UTF-8. `SG_ Early` stands before any message and is left out. The `BO_
    // 9` line is within a quoted comment and must not start a message.
    ASSERT_TRUE(read(database,
                     "\xEF\xBB\xBF"
                     "BA_ \"Weight\" BU_ ECU 2.5 ;\r\n"
                     "BA_ \"Weight\" BU_ Silent 1;\n"
                     "BA_ \"Label\" SG_ Somewhere Gear \"G\";\n"
                     "BA_ \"Hex\" BO_ 1 3;\n"
                     "BA_ \"DBName\" \"Car\";\n"
                     " SG_ Early : 0|1@1+\n"
                     "CM_ SG_ 1 Gear \"one;\n\\\"two\\\"\nBO_ 9 Three: 8 X\" ;\n"
                     "CM_ EV_ Variable \"other\";\n"
                     "CM_ \"All\";\n"
                     "BU_: ECU, Silent\n"
                     "BO_ 1 First : 6 ECU\n SG_ Gear : 0|8@1- (1,0) [0|0] \"\xB0"
                     "C\" X\n"
                     "BO_ 1 Twin: 8 ECU\n SG_ Gear : 0|8@1- (1,0) [0|0] \"°C\" X\n"
                     "VAL_ 1 Gear 1 \"F\"\r\n  -1 \"R\" 4294967295\n\"None\"\n;\n"
                     "BA_DEF_ BU_ \"Weight\" FLOAT 0 9;\nBA_DEF_ SG_ \"Label\" STRING;\n"
                     "BA_DEF_ BO_ \"Hex\" HEX 0 255;"));
    Network& network = database.networks.front();
    ASSERT_EQ(network.messages.size(), 2u);
    EXPECT_EQ(network.name + database.comment, "CarAll");
    EXPECT_EQ(network.nodeNames, (std::vector<std::string>{"ECU", "Silent"}));
    EXPECT_EQ(*network.findNode("ECU")->attributes.find("Weight"), AttributeValue::ofFloat(2.5));
    // "Silent" is listed as a name but sends nothing, so there is no node for it, and its
    // attribute has nowhere to go. A definition of type HEX isn't kept.
    EXPECT_FALSE(network.findNode("Silent") || database.findAttributeDef("Hex"));

    const Message& first = network.messages.front();
    EXPECT_EQ(std::tuple(first.dlc, first.transmitter(), first.sourceLine), std::tuple(6, "ECU", 13u));
    const Signal& gear = first.signals.front();
    const Signal& twin = network.messages.back().signals.front();
    // The comment has an escaped quote, so it is unescaped. Its semicolon and line breaks don't
    // end it, as they are within the quotes.
    EXPECT_EQ(gear.properties.comment, "one;\n\"two\"\nBO_ 9 Three: 8 X");
    // -1 and 4294967295 have the same lower 32 bits, yet they must stay different values.
    EXPECT_EQ(gear.properties.valueDescriptions,
              (std::vector<ValueDescription>{{1, "F"}, {-1, "R"}, {4294967295, "None"}}));
    // The attribute's message number is the word "Somewhere", and it still reaches the first
    // signal named "Gear".
    EXPECT_EQ(gear.attributes.find("Label")->text, "G");
    EXPECT_EQ(gear.properties.unit + twin.properties.unit, "°C°C");
    EXPECT_TRUE(twin.properties.valueDescriptions.empty());

    // A second text read into the same database adds to what is there. It has no messages, so no
    // network is added and `gear` stays valid.
    std::istringstream later("SIG_VALTYPE_ 1 Gear : 2;");
    EXPECT_TRUE(read(database, later));
    EXPECT_EQ(database.networks.size(), 1u);
    EXPECT_EQ(gear.properties.valueType, SignalValueType::Double);
    // The stream was used up by the first call, and a text with nothing in it gives false. So does
    // a comment without a closing quote.
    EXPECT_FALSE(read(database, later));
    EXPECT_FALSE(read(database, "CM_ \"never ends;\nBO_ 1 A: 8 B\n"));
}

// One bad statement must not spoil the others: reading goes on after it, and its fault is reported
// with its line.
TEST(DbcText, IsReadAroundWhatIsWrongWithIt) {
    struct Case {
        const char* text;
        const char* found;
        const char* faults;
    };
    // `found` lists messages as name(signals), with "=comment;" after those that have a comment.
    // `faults` joins the reports without a separator, then adds "no end" if `read` returns false
    // or "thrown" if it throws. In the third case signal T is left out with its message; otherwise
    // it would end up in message A. In the case with the decimal comma, the commas in the unit
    // "(a,b,c)" must not raise the same fault.
    const Case cases[] = {
        {"NS_ :\r\n\tNS_DESC_\r\n\tCM_\r\n\tVAL_\r\n\tSIG_VALTYPE_\r\n\tSG_MUL_VAL_\r\n\r\n"
         "BO_ 1 A: 8 X\r\n SG_ S : 0|8@1+\r\n\tBO_ 2 B: 8 X\r\n\tSG_ T : 0|8@1+\r\n",
         "A(S)B(T)", ""},
        {"BO_ 1 A: 8 X\r SG_ S : 0|8@1+\rBO_ x B: 8 X\rCM_ BO_ 1 \"of\rA\";\r", "A(S)=of\nA;",
         "3: The message has no number. It is left out with its signals."},
        {"BO_ 1 A: 8 X\n SG_ S : 0|8@1+\nBO_ x B: 8 X\n SG_ T : 0|8@1+\nBO_ 3 C: 8 X\n SG_ U : 0|8@1+\n",
         "A(S)C(U)", "3: The message has no number. It is left out with its signals."},
        {"CM_ BO_ 2 \"of B\"\nBO_ 1 A: 8 X\n SG_ S : 0|8@1+ (1,0) [0|0] \"\" X\nCM_ BO_ 1\n  \"of A\"\n;\n"
         "BO_ 2 B: 8 X",
         "A(S)=of A;B()=of B;", "1: The comment has no semicolon at its end."},
        {"CM_ nothing\nBO_ 1 A: 8 X\nCM_ \"all\"", "A()",
         "1: The comment has no semicolon at its end.3: The comment has no semicolon at its end."},
        {"BO_ 1 A: 8 X\nCM_ BO_ 1", "A()", "2: The file ends within this line: it was cut off."},
        {"BO_ 1 A: 8 X\nCM_ \"open\nBO_ 2 B: 8 X\n", "A()",
         "2: The comment that begins here has no closing quote.no end"},
        {"BO_ 1 A: 8 X\n SG_ S : 0|8@1+ (0,5,0) [0|0] \"\" X\n SG_ T : 8|8@1+ (0.5,0) [0|0] \"(a,b,c)\" X",
         "A(ST)", "2: Numbers have a decimal comma: the signal's scaling is wrong."},
        {"BO_ 1 A: 8 X\n SG_ S : 70000|8@1+", "A()", "2: A length or a start bit is above 65535.thrown"},
        {"BO_ 1 A: 8 X\nBA_DEF_ BO_ \"E\" ENUM \"on\";\nBA_ \"E\" BO_ 1 4;", "A()",
         "3: The value doesn't fit the definition of this attribute.thrown"}};
    for (const auto& [text, found, faults] : cases) {
        Database database;
        std::string reported;
        const auto report = [&](uint32_t line, const quor::String& fault) {
            reported += std::to_string(line) + ": " + fault.toUtf8();
        };
        try {
            // A fault can be both reported and thrown, so the report comes first and tells the
            // line that the exception alone wouldn't give.
            if (!read(database, text, {.report = report})) reported += "no end";
        } catch (const std::exception&) {
            reported += "thrown";
        }
        EXPECT_EQ(reported, faults) << text;
        std::string messages;
        // This runs after an exception too: the network and the messages read before it must still
        // be there.
        for (const Message& message : database.networks.front().messages) {
            messages += message.name + "(";
            for (const Signal& signal : message.signals) messages += signal.properties.name;
            messages += message.comment.empty() ? ")" : ")=" + message.comment + ";";
        }
        EXPECT_EQ(messages, found) << text;
    }
}

// A signal that may have been misread stays in the database but isn't selected, so that it isn't
// used by default.
TEST(DbcText, UnselectsSignalsOfDamagedLines) {
    // These lines differ in spacing, number format and what follows the unit, but mean the same.
    // An unreadable range such as [1.#INF|x] isn't a fault, since the range doesn't affect
    // decoding.
    const char* const sound[] = {" SG_ S : 0 | 16 @ 1 - ( 0.1 , -5 ) [ 0 | 1 ] \"V\" X",
                                 " SG_ S: 0|16@1-(0.1,-5)[1.#INF|x]\"V\"",
                                 " SG_ S : 0|16@1- (+1E-1,-5.) \"V\" A-B // new"};
    for (const char* const line : sound) {
        Database database;
        const auto report = [&](uint32_t, const quor::String& fault) { ADD_FAILURE() << line << fault; };
        ASSERT_TRUE(read(database, std::string("BO_ 1 A: 8 X\n") + line + "\n", {.report = report}));
        const Signal& signal = firstMessage(database).signals.front();
        EXPECT_TRUE(signal.selected) << line;
        SignalProperties told = signal.properties;
        // Receivers and range are what the three lines differ in, so they are cleared before the
        // comparison. A damaged number elsewhere would still show.
        told.receivers.clear();
        told.maximum = 0;
        told.minimum = 0;
        EXPECT_EQ(told,
                  (SignalProperties{
                      .name = "S", .length = 16, .isSigned = true, .factor = 0.1, .offset = -5, .unit = "V"}))
            << line;
    }

    // Each entry has a sound line, its damaged form and the line to be reported. The sound line
    // must occur in the text below exactly as written, or `replace` throws because `find` gave no
    // position.
    const std::tuple<const char*, const char*, uint32_t> damagedLines[] = {
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|16xx- (0.1,0) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|1o@1- (0.1,5) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|16@1- (x,0) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|16@1- (1/10,5) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|16@1- 0.1,0) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0|16@1- (0,1,0) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_ T : 0,16@1- (0.1,0) [0|0] \"\" X", 4},
        {" SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X", " SG_T : 0|16@1- (0.1,0) [0|0] \"\" X", 4},
        {"BO_ 2 B: 8 X", "BO_ 0x2 B: 8 X", 3},
        {"VAL_ 2 T 0 \"a\" 1 \"b\";", "VAL_ 2 T 0 \"a\" 1 b\";", 5},
        {"SIG_VALTYPE_ 2 T : 0;", "SIG_VALTYPE_ 2 T : x;", 6}};
    for (const auto& [whole, broken, faultyLine] : damagedLines) {
        std::string text =
            "BO_ 1 A: 8 X\n SG_ S : 0|8@1+\nBO_ 2 B: 8 X\n SG_ T : 0|16@1- (0.1,0) [0|0] \"\" X\n"
            "VAL_ 2 T 0 \"a\" 1 \"b\";\nSIG_VALTYPE_ 2 T : 0;\nBO_ 3 C: 8 X\n SG_ U : 0|8@1+\n";
        text.replace(text.find(whole), std::strlen(whole), broken);
        std::vector<uint32_t> lines;
        Database database;
        ASSERT_TRUE(
            read(database, text, {.report = [&](uint32_t line, const auto&) { lines.push_back(line); }}));
        EXPECT_EQ(lines, std::vector{faultyLine}) << broken;
        std::string selected;
        for (const Message* const message : database.selectedMessages())
            for (const Signal& signal : message->signals)
                if (signal.selected) selected += signal.properties.name;
        // Damage to the value texts or the value type unselects T as well, although its own line
        // is sound. S before it and U after it stay selected.
        EXPECT_EQ(selected, "SU") << broken;
    }
}

// Cuts the text after each of its bytes in turn. What is still selected then has to agree with the
// whole text.
TEST(DbcText, MakesUpNothingWhereItWasCutOff) {
    Database whole;
    ASSERT_TRUE(read(whole, engineDbc));
    const std::string_view text = engineDbc;
    for (size_t size = 1; size < text.size(); ++size) {
        // `line` is the unfinished last line. In the first line `rfind` finds no line break, and
        // its result plus one wraps to 0, which takes the cut from its start.
        const std::string_view cut = text.substr(0, size), line = cut.substr(cut.rfind('\n') + 1);
        std::string reported;
        const auto report = [&](uint32_t, const quor::String& fault) { reported += fault.toUtf8() + ";"; };
        Database database;
        read(database, cut, {.report = report});
        // A signal line is surely incomplete until the second quote of its unit, and a `VAL_` line
        // until its semicolon. Other cuts may or may not be reported, so nothing is expected of
        // the reports there.
        const bool isWithinStatement = (line.starts_with(" S") && std::ranges::count(line, '"') < 2) ||
                                       (line.starts_with("VAL_") && !line.ends_with(';'));
        if (isWithinStatement) EXPECT_EQ(reported, "The file ends within this line: it was cut off.;") << cut;
        for (const Message* const message : database.selectedMessages()) {
            const auto same =
                std::ranges::find(whole.networks.front().messages, message->name, &Message::name);
            // A cut within the message line can leave a shortened name that the whole text doesn't
            // have. Such a message has no signals yet, so it is passed over before the name is
            // required to match.
            if (message->signals.empty()) continue;
            ASSERT_NE(same, whole.networks.front().messages.end()) << cut;
            for (const Signal& signal : message->signals) {
                if (!signal.selected) continue;
                const Signal* const meant = same->findSignal(signal.properties.name);
                ASSERT_TRUE(meant) << cut;
                // Receivers, comment and value type may be missing because their text comes after
                // the cut: "Boost" is an integer until the last line makes it a float. Decoding
                // numbers such as the factor aren't excused.
                SignalProperties told = signal.properties;
                told.receivers = meant->properties.receivers;
                told.comment = meant->properties.comment;
                told.valueType = meant->properties.valueType;
                // Having no value texts at all is excused, but not having some of them: a list cut
                // after "First" must not belong to a selected signal.
                if (told.valueDescriptions.empty())
                    told.valueDescriptions = meant->properties.valueDescriptions;
                EXPECT_EQ(told, meant->properties) << cut;
            }
        }
    }
}

// The first two bytes tell the byte order. After the first round the loop swaps each pair of
// bytes, these two included, which makes the same text big-endian. The size is even, so `at + 1`
// stays within the text.
TEST(DbcText, MayBeUtf16) {
    std::string text = "\xFF\xFE" + quor::encodeCodePage(quor::codepage::utf16, L"BO_ 1 \u00D6l: 8 X\r\n");
    for (const char* const order : {"little-endian", "big-endian"}) {
        Database database;
        EXPECT_TRUE(read(database, text));
        ASSERT_EQ(database.networks.size(), 1u) << order;
        EXPECT_EQ(firstMessage(database).name, "\u00D6l") << order;
        for (size_t at = 0; at < text.size(); at += 2) std::swap(text[at], text[at + 1]);
    }
}

// Damaged digits can make a number too large for its field, so `narrow_cast_error` is an accepted
// outcome. What could be read must also be writable.
TEST(DbcText, SurvivesDamage) {
    EXPECT_TRUE(survivesDamage(engineDbc, [](const std::string& text) {
        Database database;
        try {
            read(database, text);
        } catch (const narrow_cast_error&) {
            return;
        }
        written(database);
    }));
}

// The control character is added to a `std::string`, so even '\0' doesn't end the text. The name
// has to stop there, yet the colon and the length behind it must still be read.
TEST(DbcText, NamesEndBeforeControlCharacters) {
    for (const char control : {'\0', '\1', '\x1F', '\x7F'}) {
        Database database;
        ASSERT_TRUE(read(database, std::string("BO_ 1 Engine") + control + ": 8 X\n SG_ Revs" + control +
                                       " : 0|8@1+ (1,0) [0|0] \"\" X\n"));
        const Message& message = database.networks.front().messages.front();
        EXPECT_EQ(message.name, "Engine");
        EXPECT_EQ(message.dlc, 8);
        EXPECT_EQ(message.signals.front().properties.name, "Revs");
    }
}

// Compares the text from the last entry of the `NS_` list to the end, so a change in order,
// spacing or defaults shows up here.
TEST(DbcText, IsWrittenInItsUsualShape) {
    Database database;
    Message& message = database.addNetwork().addMessage();
    message.id = 291;
    message.name = "Status";
    // The value 2 is given twice, and the later text wins. The values are written in rising order,
    // so "b", "a", "c" becomes -1 "a" 2 "c".
    message.addSignal({.name = "é",
                       .length = 8,
                       .isSigned = true,
                       .factor = 0.1,
                       .offset = -40,
                       .maximum = 1e6,
                       .unit = "Ω",
                       .valueDescriptions = {{2, "b"}, {-1, "a"}, {2, "c"}}});
    const std::string text = written(database);
    EXPECT_TRUE(text.starts_with("VERSION \"\"\n\nNS_ :\n\tNS_DESC_\n\tCM_\n"));
    EXPECT_EQ(text.substr(text.find("\tSG_MUL_VAL_")),
              "\tSG_MUL_VAL_\n\nBS_:\n\nBU_: Vector__XXX\n\nBO_ 291 Status: 8 Vector__XXX\n"
              " SG_ \xE9 : 0|8@1- (0.1,-40) [0|1e+06] \"_\" Vector__XXX\n\n\n"
              "BA_DEF_  \"DBName\" STRING ;\nBA_DEF_ BO_ \"GenMsgCycleTime\" INT 0 0;\n"
              "BA_DEF_ BO_  \"GenMsgSendType\" ENUM  \"Cyclic\",\"not_used\",\"not_used\",\"not_used\","
              "\"not_used\",\"Cyclic\",\"not_used\",\"IfActive\",\"NoMsgSendType\";\n"
              "BA_DEF_DEF_  \"DBName\" \"\";\nBA_DEF_DEF_  \"GenMsgSendType\" \"Cyclic\";\n"
              "BA_DEF_DEF_  \"GenMsgCycleTime\" 0;\nBA_ \"DBName\" \"\";\nBA_ \"GenMsgSendType\" BO_ 291 0;\n"
              "BA_ \"GenMsgCycleTime\" BO_ 291 0;\nVAL_ 291 \xE9 -1 \"a\" 2 \"c\" ;\n");
    // The untouched message was written with a cycle time of 0. With -1 the attributes are left
    // out, and their definitions and defaults go with them.
    message.setCycleTime(-1);
    EXPECT_EQ(written(database).find("GenMsg"), std::string::npos);
}

// Checks that the writer's escaping is what the reader undoes, with texts that have quotes,
// backslashes, a semicolon and a line break. The factor 1/3 comes back equal only if enough digits
// are written.
TEST(DbcText, ReadsBackAsItWasWritten) {
    Database database, again;
    read(database, engineDbc);
    Message& engine = firstMessage(database);
    engine.comment = R"(ends in \)";
    engine.signals[0].properties.comment = "a \"quote\", C:\\new\\x;\nand a line";
    engine.signals[1].properties.unit = "\"";
    engine.signals[2].properties.factor = 1.0 / 3;
    ASSERT_TRUE(read(again, written(database, true)));
    // A backslash right before the closing quote would be read as an escaped quote, and the
    // comment wouldn't end. The writer puts a space between them, which remains after reading.
    EXPECT_EQ(firstMessage(again).comment, R"(ends in \ )");
    auto other = again.networks.front().messages.begin();
    for (Message& message : database.networks.front().messages) {
        for (size_t index = 0; index < message.signals.size(); ++index) {
            // The writer doesn't keep receivers: "Dash" comes back as `noNodeName`. The original
            // is changed to match, so that the other properties can be compared as a whole.
            message.signals[index].properties.receivers = {noNodeName};
            EXPECT_EQ(other->signals.at(index).properties, message.signals[index].properties) << index;
        }
        // `other` moves along with the loop, which relies on the messages being written in their
        // original order.
        EXPECT_EQ(other++->cycleTime(), message.cycleTime());
    }
}

// Faults in reading are recorded as test failures at once, while a difference from canmatrix makes
// the script fail and `isReadAlike` return false.
class DbcFiles : public testing::Test, protected DatabaseSetup {
  protected:
    /// True if canmatrix and the program's reader read the same from a file.
    bool isReadAlike(const quor::String& path, const std::string& encoding) const {
        Database database;
        const auto report = [](uint32_t line, const quor::String& fault) {
            // Faults whose text mentions a comment are passed over, because comments aren't
            // compared. Other faults fail the test.
            if (fault.toUtf8().find("comment") == std::string::npos) ADD_FAILURE() << line << ": " << fault;
        };
        EXPECT_TRUE(read(database, quor::readFileBytes(path), {.report = report}));
        // Texts go into the script as hex digits, since a quote, backslash or line break in a name
        // would break a Python literal. "V" becomes h('56'), and `h` decodes the bytes as UTF-8.
        const auto text = [](const std::string& bytes) {
            return "h('" + quor::toHex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}) + "')";
        };
        std::ostringstream script;
        // Another global locale could put separators into large numbers: 2566844672 with commas
        // would be four items of a Python tuple.
        script.imbue(std::locale::classic());
        script << "h = lambda digits: bytes.fromhex(digits).decode()\nours = [\n";
        for (const Message& message : database.networks.front().messages) {
            // The script pairs messages with frames by position and compares their counts, so this
            // message, which merely holds signals without a frame, is kept out of the list.
            if (message.name == "VECTOR__INDEPENDENT_SIG_MSG") continue;
            script << "(" << message.id << "," << message.dlc << "," << message.cycleTimeMs() << ",[\n";
            for (const Signal& signal : message.signals) {
                const SignalProperties& told = signal.properties;
                EXPECT_TRUE(signal.selected) << "line " << signal.sourceLine;
                // The order must match the tuple `theirs` in the script. Booleans are written as 0
                // and 1, which Python holds equal to False and True. `shortestText` is used for
                // factor and offset because the stream itself would round them to six digits.
                script << "(" << text(told.name) << "," << told.startBit << "," << told.length << ","
                       << told.bigEndian << "," << told.isSigned << ","
                       << (told.valueType != SignalValueType::Integer) << ","
                       << quor::shortestText(told.factor) << "," << quor::shortestText(told.offset) << ","
                       << text(told.unit) << "," << told.isMultiplexor << ","
                       << (told.isMultiplexed ? std::to_string(told.multiplexValue) : "None") << ","
                       << text(told.multiplexor) << "," << told.hasMoreMultiplexValues << ",{";
                for (const auto& [value, meaning] : told.valueDescriptions)
                    script << value << ":" << text(meaning) << ",";
                script << "}),\n";
            }
            script << "]),\n";
        }
        // Unequal names pass if theirs begins with the first 27 characters of ours, both without
        // underscores and other signs. A failed `assert` ends Python with an error, which becomes
        // the result of this method.
        script << "]\nframes = load('" << path.toUtf8() << "', '" << encoding << "').frames"
               << R"(
# canmatrix takes long names out of an attribute.
stem = lambda name: "".join(filter(str.isalnum, name))
# It passes over a multiplexor that is marked by a small letter.
unread = {"MO2_Mp_Code"}
assert len(frames) == len(ours), (len(frames), len(ours))
for frame, (id, size, cycle, signals) in zip(frames, ours):
    assert (frame.arbitration_id.to_compound_integer(), frame.size, frame.cycle_time) == (id, size, cycle), id
    signals = [each for each in signals if each[0] not in unread]
    assert len(frame.signals) == len(signals), id
    for s, told in zip(frame.signals, signals):
        theirs = (s.name, s.get_startbit(bit_numbering=1), s.size, not s.is_little_endian, s.is_signed,
                  s.is_float, float(s.factor), float(s.offset), s.unit, s.is_multiplexer, s.mux_val,
                  s.muxer_for_signal or "", len({value for span in s.mux_val_grp for value in span}) > 1, s.values)
        assert theirs[1:] == told[1:] and (s.name == told[0] or stem(s.name).startswith(stem(told[0][:27]))), (theirs, told)
print(len(ours), "messages,", sum(len(each[3]) for each in ours), "signals")
)";
        return runsInPython(script.str());
    }
};

/// Uses files of other projects, which may be missing.
TEST_F(DbcFiles, OfOthersAreReadAsCanmatrixReadsThem) {
    const std::filesystem::path samples(DBC_SAMPLES);
    if (!std::filesystem::exists(samples)) GTEST_SKIP() << "The samples aren't here.";
    for (const auto& file : std::filesystem::directory_iterator(samples)) {
        const quor::String path(file.path().string());
        // canmatrix has to be told the encoding, so it is chosen from the bytes: what isn't valid
        // UTF-8 is taken as latin1.
        const char* const encoding = quor::isUtf8(quor::readFileBytes(path)) ? "utf8" : "latin1";
        EXPECT_TRUE(isReadAlike(path, encoding)) << path.toUtf8();
    }
}

// Compares three files for each name: the one from the package, the one canmatrix writes from it,
// and the one our writer makes. A mistake made alike in our reader and writer would show in the
// last comparison.
TEST_F(DbcFiles, AreReadAsCanmatrixReadsThem) {
    for (const char* name : {"j1939.dbc", "tests/test_frame_decoding.dbc"}) {
        const std::string path = std::string(canmatrixFolder) + name;
        if (!std::filesystem::exists(path)) continue; // newer packages don't include its tests
        const char* const encoding =
            quor::isUtf8(quor::readFileBytes(quor::String(path))) ? "utf8" : "latin1";
        EXPECT_TRUE(isReadAlike(quor::String(path), encoding)) << name;
        // The script runs in the temporary folder, so "theirs.dbc" lands where `pathOf` looks for
        // it. The test stops if this fails, as there would be no file to read.
        ASSERT_TRUE(runsInPython("canmatrix.formats.dumpp({'': load('" + path + "', '" + encoding +
                                 "')}, 'theirs.dbc', dbcExportEncoding='utf8')"));
        EXPECT_TRUE(isReadAlike(pathOf("theirs.dbc"), "utf8")) << name;

        Database database;
        read(database, quor::readFileBytes(quor::String(path)));
        // `written` doesn't write UTF-8 unless asked to, hence "latin1" here, whatever encoding
        // the original file had.
        EXPECT_TRUE(isReadAlike(write("ours.dbc", written(database)), "latin1")) << name;
    }
}

} // namespace
