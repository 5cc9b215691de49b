/*
 * Turns a signal database into DBC text in two steps. `collect` walks from the database through
 * networks and messages down to signals and formats finished lines, and `write` prints them in the
 * order of the file. A message's own line and its signal lines stay nested in its network, while
 * comments, attributes, value texts and value types go to lists shared by the whole writer. Text
 * is converted to Latin-1 only in `write`, so lines changed in between have to be UTF-8.
 */
#include "can/database/dbc_writer.h"

#include <algorithm>
#include <limits>
#include <map>
#include <ostream>

#include "framework/base/shortest_text.h"
#include "framework/base/text_encoding.h"

namespace sdb::dbc {

namespace {

std::string inQuotes(std::string_view text) {
    return '"' + Writer::escapeQuotes(text) + '"';
}

/// Returns a text in quotes, with blanks in place of line ends. Only comments may have several lines.
std::string inQuotesOnOneLine(std::string text) {
    std::ranges::replace_if(text, [](char each) { return each == '\n' || each == '\r'; }, ' ');
    return inQuotes(text);
}

/// Returns a number with all its digits. Infinity, which DBC files can't express, becomes the largest number.
std::string exactNumber(double number) {
    // The clamp works on both sides, so minus infinity becomes the lowest finite number.
    constexpr double largest = std::numeric_limits<double>::max();
    return quor::shortestText(std::clamp(number, -largest, largest), std::chars_format::general);
}

// A signal with multiplex value 3 that is also a multiplexor gets the mark "m3M", a plain
// multiplexor "M", and other signals get no mark and no extra blank. An unsigned little-endian
// signal at bit 8 with 16 bits, factor 0.1 and offset 0 yields "8|16@1+ (0.1,0)". The receiver is
// the placeholder `noNodeName`.
std::string signalLine(const SignalProperties& signal) {
    std::string mark = signal.isMultiplexed ? "m" + std::to_string(signal.multiplexValue) : "";
    if (signal.isMultiplexor) mark += 'M';
    return " SG_ " + signal.name + (mark.empty() ? "" : " " + mark) + " : " +
           std::to_string(signal.startBit) + "|" + std::to_string(signal.length) +
           (signal.bigEndian ? "@0" : "@1") + (signal.isSigned ? "-" : "+") + " (" +
           exactNumber(signal.factor) + "," + exactNumber(signal.offset) + ") [" +
           exactNumber(signal.minimum) + "|" + exactNumber(signal.maximum) + "] " +
           inQuotesOnOneLine(signal.unit) + " " + noNodeName;
}

/// Returns the values and their texts in ascending order. If a value has several texts, the last one counts.
std::string valueTexts(const std::vector<ValueDescription>& descriptions) {
    // The map does both the sorting and the overwriting: 1 "On", 0 "Off", 1 "Active" becomes 0
    // "Off" 1 "Active". The result ends with a blank, which then stands before the semicolon.
    std::map<int64_t, std::string> table;
    for (const auto& [value, text] : descriptions) table[value] = text;
    std::string pairs;
    for (const auto& [value, text] : table)
        pairs += std::to_string(value) + " " + inQuotesOnOneLine(text) + " ";
    return pairs;
}

} // namespace

std::string Writer::escapeQuotes(std::string_view text) {
    // Without a quote inside, backslashes stay single. A backslash at the end needs a blank after
    // it, or it would escape the closing quote.
    if (text.find('"') == std::string_view::npos)
        return std::string(text) + (text.ends_with('\\') ? " " : "");
    std::string escaped;
    for (const char character : text) {
        if (character == '"' || character == '\\') escaped += '\\';
        escaped += character;
        if (character == '\\') escaped += ' '; // the reader drops the character after a doubled backslash
    }
    return escaped;
}

void Writer::collect(const Database& database) {
    cycleTimeAttributesUsed = false;
    // The quotes are part of the value because `write` prints the version as it is. A caller who
    // replaces it has to supply them.
    version = R"("")";
    namespaceKeywords.insert(namespaceKeywords.end(), {"NS_DESC_",     "CM_",
                                                       "BA_DEF_",      "BA_",
                                                       "VAL_",         "CAT_DEF_",
                                                       "CAT_",         "FILTER",
                                                       "BA_DEF_DEF_",  "EV_DATA_",
                                                       "ENVVAR_DATA_", "SGTYPE_",
                                                       "SGTYPE_VAL_",  "BA_DEF_SGTYPE_",
                                                       "BA_SGTYPE_",   "SIG_TYPE_REF_",
                                                       "VAL_TABLE_",   "SIG_GROUP_",
                                                       "SIG_VALTYPE_", "SIGTYPE_VALTYPE_",
                                                       "SG_MUL_VAL_"});
    if (!database.comment.empty()) comments.push_back("CM_ " + inQuotes(database.comment) + ";");
    for (const Network& network : database.networks) collectNetwork(network);

    // With several networks, the name of the last one becomes the name of the database; without
    // networks, it is empty.
    const std::string name = database.networks.empty() ? "" : database.networks.back().name;
    attributeDefinitions.emplace_back(R"(BA_DEF_  "DBName" STRING ;)");
    attributeDefaults.emplace_back(R"(BA_DEF_DEF_  "DBName" "";)");
    // The messages have already added their attribute values at this point, so inserting at the
    // front is what puts the database's own value first.
    attributeValues.insert(attributeValues.begin(), R"(BA_ "DBName" )" + inQuotesOnOneLine(name) + ";");
    // The flag is set while the networks are collected, so this check has to come after that loop.
    // Without a cycle time in the database, the two message attributes are neither defined nor
    // used.
    if (!cycleTimeAttributesUsed) return;
    attributeDefinitions.emplace_back(R"(BA_DEF_ BO_ "GenMsgCycleTime" INT 0 0;)");
    // The position in this list is what a value refers to: the 0 written by `collectMessage` means
    // the first entry, "Cyclic". Changing the order would change the meaning of those lines.
    attributeDefinitions.emplace_back(
        R"(BA_DEF_ BO_  "GenMsgSendType" ENUM  "Cyclic","not_used","not_used",)"
        R"("not_used","not_used","Cyclic","not_used","IfActive","NoMsgSendType";)");
    attributeDefaults.emplace_back(R"(BA_DEF_DEF_  "GenMsgSendType" "Cyclic";)");
    attributeDefaults.emplace_back(R"(BA_DEF_DEF_  "GenMsgCycleTime" 0;)");
}

void Writer::collectNetwork(const Network& network) {
    NetworkEntry entry{.nodes = "BU_:"};
    // A network without nodes gets the placeholder as its single node, so the line still lists a
    // name.
    for (const std::string& name : network.nodeNames.empty() ? Lines{noNodeName} : network.nodeNames)
        entry.nodes += " " + name;
    for (const Message& message : network.messages) entry.messages.push_back(collectMessage(message));
    networks.push_back(std::move(entry));
}

Writer::MessageEntry Writer::collectMessage(const Message& message) {
    const std::string id = std::to_string(message.id);
    const std::string sender = message.transmitter().empty() ? noNodeName : message.transmitter();
    MessageEntry entry{"BO_ " + id + " " + message.name + ": " + std::to_string(message.dlc) + " " + sender};
    if (!message.comment.empty()) comments.push_back("CM_ BO_ " + id + " " + inQuotes(message.comment) + ";");
    // A negative time means that the message has no cycle time, but 0 counts as one. For message
    // 256 with time 100, the lines end in "BO_ 256 0;" and "BO_ 256 100;".
    if (const auto time = int32_t(message.cycleTime()); time >= 0) {
        cycleTimeAttributesUsed = true;
        attributeValues.push_back(R"(BA_ "GenMsgSendType" BO_ )" + id + " 0;");
        attributeValues.push_back(R"(BA_ "GenMsgCycleTime" BO_ )" + id + " " + std::to_string(time) + ";");
    }
    for (const Signal& signal : message.signals)
        entry.signals.push_back(collectSignal(signal.properties, id));
    return entry;
}

std::string Writer::collectSignal(const SignalProperties& signal, const std::string& messageId) {
    // Ends with a blank so that the lines below can append their content directly, as in "256
    // Speed ".
    const std::string subject = messageId + " " + signal.name + " ";
    // Integer is what a signal line implies, so other types need a line of their own. The
    // enumerator's number goes into the file, which makes the numbering of `SignalValueType` part
    // of the format.
    if (signal.valueType != SignalValueType::Integer)
        signalValueTypes.push_back("SIG_VALTYPE_ " + subject + ": " + std::to_string(int(signal.valueType)) +
                                   ";");
    if (!signal.valueDescriptions.empty())
        valueDescriptions.push_back("VAL_ " + subject + valueTexts(signal.valueDescriptions) + ";");
    if (!signal.comment.empty()) comments.push_back("CM_ SG_ " + subject + inQuotes(signal.comment) + ";");
    return signalLine(signal);
}

std::string Writer::encode(const std::string& line) const {
    if (utf8Output) return line;
    std::string encoded;
    for (std::string_view rest = line; !rest.empty();) {
        const auto [code, length] = quor::firstCharacter(rest);
        // Codes up to 0xFF equal their Latin-1 byte, so the two bytes of "°" shrink to one. A
        // longer sequence above that, such as "Ω", becomes a single underscore, and a single byte
        // with a higher code is dropped.
        if (code <= 0xFF)
            encoded += char(code);
        else if (length > 1)
            encoded += '_';
        // The loop ends only because each step removes at least one byte, so `firstCharacter` must
        // not return length 0 here.
        rest.remove_prefix(length);
    }
    return encoded;
}

bool Writer::write(std::ostream& stream) const {
    stream << "VERSION " << version << "\n\n";
    if (!namespaceKeywords.empty()) {
        stream << "NS_ :\n";
        for (const std::string& keyword : namespaceKeywords) stream << '\t' << encode(keyword) << '\n';
        stream << '\n';
    }
    for (const NetworkEntry& network : networks) {
        // `collectNetwork` leaves the bit timing empty, so the bare keyword appears unless the
        // caller has filled it in.
        stream << (network.bitTiming.empty() ? "BS_:" : network.bitTiming) << "\n\n";
        stream << (network.nodes.empty() ? "BU_:" : network.nodes + "\n") << '\n';
        for (const MessageEntry& message : network.messages) {
            stream << message.line << '\n';
            for (const std::string& signal : message.signals) stream << encode(signal) << '\n';
        }
    }
    stream << "\n\n";
    // Definitions come before defaults and values, so a reader knows an attribute by the time a
    // line uses it. `collect` fills the lists in a different order, which is why they are
    // separate.
    for (const Lines* const lines : {&comments, &attributeDefinitions, &attributeDefaults, &attributeValues,
                                     &valueDescriptions, &signalValueTypes})
        for (const std::string& line : *lines) stream << encode(line) << '\n';
    // Flushing first brings out errors that would otherwise stay hidden in the buffer, such as a
    // full disk.
    return !stream.flush().fail();
}

} // namespace sdb::dbc
