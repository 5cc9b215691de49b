/*
 * Fills a database from the text of a DBC file, in two stages. First the lines are parsed one
 * after another: nodes, messages, signals and attribute definitions go into the database at once,
 * while value types, multiplex values, value texts, attribute values and comments are collected in
 * lists. At the end the lists are applied to the objects that they name, and signals with damaged
 * lines are unticked. Signals go to the message that was read last. `network`, `message` and
 * `doubtful` point into the database, whose objects must not move meanwhile.
 */
#include "can/database/dbc_reader.h"

#include <algorithm>
#include <istream>
#include <unordered_map>

#include "can/database/dbc_parsers.h"
#include "framework/base/text_encoding.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/byte_order_mark.h"
#include "framework/serial/streams/memory_streams.h"

namespace sdb::dbc {

namespace {

std::string convertedLine(std::string_view line, ReadOptions options) {
    if (options.source == options.target) return std::string(line);
    if (options.target == Encoding::Latin1) {
        std::wstring characters = quor::decodeUtf8(line);
        // Latin-1 has no codes above 0xFF: the degree sign, 0xB0, stays, while a Greek omega,
        // 0x3A9, is dropped.
        std::erase_if(characters, [](wchar_t character) { return character > 0xFF; });
        return quor::toLatin1(characters);
    }
    // A line that is already UTF-8 is kept, so its characters aren't encoded twice. As this is
    // decided for each line, a file may mix both encodings.
    return quor::isUtf8(line) ? std::string(line)
                              : quor::encodeUtf8(quor::decodeCodePage(quor::codepage::latin1, line));
}

/// Returns the text without its byte order mark. UTF-16 and UTF-32 become UTF-8. Lone carriage returns become
/// newlines.
std::string readableText(std::string_view text) {
    quor::ConstMemRefStream stream(text.data(), text.size());
    const unsigned codePage = quor::readByteOrderMark(stream);
    text.remove_prefix(size_t(stream.tell()));
    const bool isWide = codePage != quor::codepage::latin1 && codePage != quor::codepage::utf8;
    std::string readable = isWide ? quor::toUtf8(codePage, std::string(text)) : std::string(text);
    // The first line end decides for the whole text. Lone carriage returns must be replaced
    // because `nextLine` only splits at newlines; in front of a newline they may stay, as the
    // cursor treats them as blanks. If the carriage return is the last character, the index behind
    // it is still valid and gives a null character.
    const size_t lineEnd = readable.find_first_of("\r\n");
    if (lineEnd < readable.size() && readable[lineEnd] == '\r' && readable[lineEnd + 1] != '\n')
        std::ranges::replace(readable, '\r', '\n');
    return readable;
}

/// True if a signal's scale has decimal commas: nobody can tell then where the offset begins.
bool hasDecimalCommas(std::string_view signal) {
    const std::string_view scale = signal.substr(std::min(signal.find('('), signal.size()));
    // `(0.01,-5)` has one comma, `(0,01,-5)` has two.
    return std::ranges::count(scale.substr(0, scale.find(')')), ',') > 1;
}

/// True if a line that couldn't be read was probably a signal. A line that begins with a slash has been
/// disabled on purpose.
bool looksLikeSignal(std::string_view line) {
    // A signal has a bar before its at sign, as in `7|16@0-`. The second test is needed because a
    // missing at sign gives npos, which is greater than any position.
    return line.find('|') < line.find('@') && line.find('@') != line.npos && !line.starts_with('/');
}

/// True if the file's last line is complete. Otherwise the file was cut off.
bool isFinished(std::string_view statement) {
    // `parseSignal` lets the unit be missing, so a line that ends after `7|16@0-` would pass as
    // whole. The quote shows that the unit was reached.
    if (const auto signal = parseSignal(statement))
        return signal->isWhole && statement.find('"') != std::string_view::npos;
    if (const auto message = parseMessage(statement))
        return message->isWhole && !message->transmitter.empty();
    const std::string_view text = quor::trimmed(statement);
    return text.ends_with(';') || parseNodes(text) || Cursor(text).isAtEnd();
}

/// Looks for the semicolon that ends a statement of several lines: a comment, or the texts of a signal.
class CommentScan {
  public:
    // Call this once for each line, in order: whether a quote is open carries over to the next
    // line. In `CM_ "a;b";` the first semicolon is quoted and doesn't count.
    bool endsIn(std::string_view line) {
        for (const char character : line) {
            if (std::exchange(isEscaped, false)) continue;
            if (character == '"') isQuoted = !isQuoted;
            if (character == ';' && !isQuoted) return true;
            isEscaped = isQuoted && character == '\\';
        }
        isEscaped = false; // the backslash has escaped the line end
        return false;
    }
    bool isInQuotes() const { return isQuoted; }

  private:
    bool isQuoted = false;
    bool isEscaped = false;
};

/// Reads a DBC text. Statements may come before the objects that they describe, so most of them are kept, and
/// applied at the end.
class Reader {
  public:
    Reader(Database& database, std::string_view text, ReadOptions options)
        : database(database), rest(text), options(options) {}

    // Returns false if a comment's quote is never closed. The collected statements aren't applied
    // then, but the messages read so far stay in the database.
    bool read() {
        while (!rest.empty()) {
            const std::string line = nextStatement();
            const std::string_view statement = quor::trimmedLeft(line);
            if (!Cursor(statement).takeKeyword("CM_"))
                readStatement(statement);
            else if (!readComment(std::string(statement)))
                return false;
        }
        // This must come first: it also fills `messagesById`, which the steps below search. It
        // runs even if the text adds no network, and then reaches the networks that were there
        // before.
        applyValueTypes();
        // The steps below use `network`, which is null if the text had no node list and no usable
        // message.
        if (!network) return true;
        applyMultiplexing();
        applyValueDescriptions();
        applyAttributes();
        applyComments();
        // Comes after `applyMultiplexing`, as it asks for each message's multiplexor, and after
        // the steps that add to `doubtful`.
        unselectDoubtful();
        return true;
    }

  private:
    void report(uint32_t line, const quor::String& fault) const {
        if (options.report) options.report(line, fault);
    }

    void reportCut() const {
        report(lineNumber, quor::translate("The file ends within this line: it was cut off."));
    }

    /// Reports a damaged line, unless it was cut off, which has been reported already.
    void reportDamage(const quor::String& fault) const {
        if (!isCutOff) report(lineNumber, fault);
    }

    std::string nextLine() {
        ++lineNumber;
        const std::string_view line = rest.substr(0, rest.find('\n'));
        hasLineEnd = line.size() < rest.size();
        // Skips the newline too. For a last line without one, `min` keeps the count within the
        // text, as a larger one would be undefined.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        return convertedLine(line, options);
    }

    /// True if the next line begins with one of these characters, and so continues a statement. This check
    /// ends comments that have no semicolon.
    bool goesOnInNextLine(std::string_view beginnings = "\";") const {
        const std::string_view next = quor::trimmedLeft(rest.substr(0, rest.find('\n')));
        return !next.empty() && beginnings.find(next.front()) != next.npos;
    }

    /// Returns the next line, or all lines of a statement with the texts of a signal.
    std::string nextStatement() {
        std::string statement = nextLine();
        if (!Cursor(quor::trimmedLeft(statement)).takeKeyword("VAL_")) return statement;
        CommentScan scan;
        // The added characters let a line go on with the next value, such as -1 "R". Each line is
        // scanned once: the body fetches it, the step appends it, and then the condition scans it.
        for (std::string line = statement; !scan.endsIn(line) && goesOnInNextLine("\";-0123456789");
             statement += '\n' + line)
            line = nextLine();
        return statement;
    }

    bool readComment(const std::string& firstLine) {
        // `lineNumber` moves on with each further line, but the report about an open quote names
        // the line where the comment began.
        const uint32_t firstNumber = lineNumber;
        std::string statement = firstLine;
        CommentScan scan;
        for (std::string line = firstLine; !scan.endsIn(line); statement += '\n' + line) {
            // No quote is open, no semicolon has come, and the next line doesn't continue the
            // statement: the comment ends here, and is still used if it can be parsed.
            if (!scan.isInQuotes() && !goesOnInNextLine()) {
                if (!hasLineEnd && line.find('"') == line.npos)
                    reportCut();
                else if (quor::trimmed(line) != "CM_") // "CM_" alone is part of the list of keywords
                    report(lineNumber, quor::translate("The comment has no semicolon at its end."));
                break;
            }
            // A quote is open here, as the check above has left the loop otherwise. With no text
            // left, it can't be closed any more.
            if (rest.empty()) {
                report(firstNumber, quor::translate("The comment that begins here has no closing quote."));
                return false;
            }
            line = nextLine();
        }
        if (auto comment = parseComment(statement)) comments.push_back(std::move(*comment));
        return true;
    }

    void readStatement(std::string_view line) {
        try {
            parseStatement(line);
        } catch (const narrow_cast_error&) {
            report(lineNumber, quor::translate("A length or a start bit is above 65535."));
            throw;
        }
    }

    void parseStatement(std::string_view line) {
        // Only the last line can lack a line end, so `isFinished` is asked for that one alone.
        isCutOff = !hasLineEnd && !isFinished(line);
        if (isCutOff) reportCut();
        if (auto names = parseNodes(line)) {
            currentNetwork().nodeNames = std::move(*names);
            network->sourceLine = lineNumber;
        } else if (const auto record = parseMessage(line)) {
            addMessage(*record);
        } else if (auto signal = parseSignal(line)) {
            // Signals of a message that was left out are dropped, as there is nothing to add them
            // to.
            if (message) addSignal(std::move(*signal), hasDecimalCommas(line));
        } else if (auto type = parseSignalValueType(line)) {
            type->isWhole = type->isWhole && !isCutOff;
            if (!type->isWhole)
                reportDamage(quor::translate("This line is damaged. The signal '%0' isn't ticked.")
                                 .arg(quor::String(type->signal)));
            // Even a damaged record is kept, so that `applyValueTypes` can mark its signal as
            // doubtful.
            valueTypes.push_back(std::move(*type));
        } else if (auto multiplexing = parseMultiplexValues(line)) {
            multiplexRecords.push_back(std::move(*multiplexing));
        } else if (auto descriptions = parseValueDescriptions(line)) {
            descriptions->isWhole = descriptions->isWhole && !isCutOff;
            if (!descriptions->isWhole)
                reportDamage(quor::translate("The signal '%0' isn't ticked: its value texts are damaged.")
                                 .arg(quor::String(descriptions->signal)));
            valueDescriptions.push_back(std::move(*descriptions));
        } else if (auto value = parseAttributeValue(line)) {
            attributeValues.emplace_back(lineNumber, std::move(*value));
        } else if (!parseAttributeDefault(line, database) && !parseAttributeDefinition(line, database) &&
                   looksLikeSignal(line)) {
            reportDamage(quor::translate("This signal is damaged, and is left out."));
        }
    }

    // The network is made when it is first needed, so a text without nodes and messages doesn't
    // add an empty one.
    Network& currentNetwork() {
        if (!network) network = &database.addNetwork();
        return *network;
    }

    /// Adds a message. If it has no number, it is left out, together with its signals.
    void addMessage(const MessageRecord& record) {
        // Otherwise the signals of a message that is left out would land in the one before it.
        message = nullptr;
        if (!record.id)
            return reportDamage(
                quor::translate("The message has no number. It is left out with its signals."));
        isMessageWhole = record.isWhole;
        if (!isMessageWhole)
            reportDamage(quor::translate("This message is damaged. Its signals aren't ticked."));
        if (!isMessageWhole && record.name.empty()) return;
        message = &currentNetwork().addMessage();
        message->sourceLine = lineNumber;
        message->name = record.name;
        message->id = *record.id;
        message->dlc = record.dlc;
        message->setTransmitter(record.transmitter);
    }

    void addSignal(SignalRecord record, bool hasDecimalCommas) {
        const bool isWhole = record.isWhole && !hasDecimalCommas && !isCutOff;
        Signal& signal = message->addSignal(std::move(record.signal));
        signal.sourceLine = lineNumber;
        // Unticking waits until the end, because the message's multiplexor isn't chosen yet.
        if (!isWhole || !isMessageWhole) doubtful.push_back(&signal);
        if (hasDecimalCommas)
            reportDamage(quor::translate("Numbers have a decimal comma: the signal's scaling is wrong."));
        else if (!isWhole)
            reportDamage(quor::translate("This signal is damaged, and isn't ticked."));
    }

    void unselectDoubtful() {
        for (Signal* const signal : doubtful) {
            signal->setSelected(false);
            // Multiplexed signals depend on the multiplexor: if it is doubtful, nobody can tell
            // when they are valid, so they are unticked with it.
            if (signal != signal->message.multiplexor) continue;
            for (Signal& each : signal->message.signals)
                if (each.properties.isMultiplexed) each.setSelected(false);
        }
    }

    /// Makes `findMessage` and `findSignal` search in this network.
    void lookInto(Network& searched) {
        messagesById.clear();
        // `try_emplace` keeps the first message if several have the same number.
        for (Message& each : searched.messages) messagesById.try_emplace(each.id, &each);
    }

    Message* findMessage(std::optional<uint32_t> id) const {
        const auto found = id ? messagesById.find(*id) : messagesById.end();
        return found == messagesById.end() ? nullptr : found->second;
    }

    Signal* findSignal(std::optional<uint32_t> messageId, const std::string& name) const {
        Message* const owner = findMessage(messageId);
        return owner ? owner->findSignal(name) : nullptr;
    }

    /// Applies the value types to all networks. The next functions search in the last network, which this
    /// text describes.
    void applyValueTypes() {
        for (Network& each : database.networks) {
            lookInto(each);
            for (const SignalValueTypeRecord& record : valueTypes)
                if (Signal* const signal = findSignal(record.messageId, record.signal)) {
                    signal->properties.valueType = record.type;
                    if (!record.isWhole) doubtful.push_back(signal);
                }
        }
    }

    void applyMultiplexing() {
        for (MultiplexRecord& record : multiplexRecords) {
            Signal* const signal = findSignal(record.messageId, record.signal);
            if (!signal || !record.value) continue;
            // These values replace what the signal's own line said. `SG_MUL_VAL_ 256 Speed Mode
            // 5-7;` sets the value 5, `hasMoreMultiplexValues` and the multiplexor Mode.
            signal->properties.isMultiplexed = true;
            signal->properties.multiplexValue = *record.value;
            signal->properties.hasMoreMultiplexValues = record.hasMoreValues;
            signal->properties.multiplexor = std::move(record.multiplexor);
        }
        std::ranges::for_each(network->messages, &Message::chooseMultiplexor);
    }

    void applyValueDescriptions() {
        for (ValueDescriptionsRecord& record : valueDescriptions)
            if (Signal* const signal = findSignal(record.messageId, record.signal)) {
                signal->properties.valueDescriptions = std::move(record.descriptions);
                if (!record.isWhole) doubtful.push_back(signal);
            }
    }

    AttributeList* attributesOf(ObjectType type, const Subject& subject) {
        const auto of = [](auto* object) { return object ? &object->attributes : nullptr; };
        if (type == ObjectType::Network) return &database.attributes;
        if (type == ObjectType::Node) return of(network->findNode(subject.name));
        Message* const named = findMessage(subject.messageId);
        if (type == ObjectType::Message) return of(named);
        if (named) return of(named->findSignal(subject.name));
        // Reached if the subject has no number, or one that isn't in the network: the first
        // message with a signal of this name is taken.
        for (Message& each : network->messages)
            if (Signal* const signal = each.findSignal(subject.name)) return of(signal);
        return nullptr;
    }

    void applyAttributes() {
        for (const auto& [line, record] : attributeValues) {
            // This attribute names the network, even if the file doesn't define it.
            if (record.attribute == "DBName") network->name = record.value;
            const AttributeDef* const definition = database.findAttributeDef(record.attribute);
            if (!definition) continue;
            const ObjectType named = record.subject.type;
            // If the statement names no object, the definition tells its kind. For a message
            // attribute the number is missing then, so no list is found and the value is skipped,
            // rather than set on the database.
            const ObjectType type = named == ObjectType::Network ? definition->objectType : named;
            AttributeList* const list = attributesOf(type, record.subject);
            if (!list) continue;
            try {
                list->set(*definition, definition->parseValue(record.value));
            } catch (const std::logic_error&) {
                report(line, quor::translate("The value doesn't fit the definition of this attribute."));
                throw;
            }
        }
    }

    void applyComments() {
        for (const auto& [subject, text] : comments) {
            if (!subject) continue;
            if (subject->type == ObjectType::Network) database.comment = text;
            // Comments on the network or on a node have no message number, and so end at the next
            // check.
            Message* const named = findMessage(subject->messageId);
            if (!named) continue;
            if (subject->type == ObjectType::Message)
                named->comment = text;
            else if (Signal* const signal = named->findSignal(subject->name))
                signal->properties.comment = text;
        }
    }

    Database& database;
    std::string_view rest;
    const ReadOptions options;
    uint32_t lineNumber = 0;
    Network* network = nullptr;
    // Takes the signals that follow. It is null before the first message and after one that was
    // left out.
    Message* message = nullptr;
    bool isMessageWhole = true;
    bool hasLineEnd = true;
    bool isCutOff = false; // true if the last line was cut off
    std::vector<Signal*> doubtful;
    std::unordered_map<uint32_t, Message*> messagesById;
    std::vector<SignalValueTypeRecord> valueTypes;
    std::vector<MultiplexRecord> multiplexRecords;
    std::vector<ValueDescriptionsRecord> valueDescriptions;
    std::vector<std::pair<uint32_t, AttributeValueRecord>> attributeValues; // with the numbers of their lines
    std::vector<CommentRecord> comments;
};

} // namespace

bool read(Database& database, std::string_view text, ReadOptions options) {
    // Needs a variable of its own, as the reader only keeps a view of the text.
    const std::string readable = readableText(text);
    return Reader(database, readable, options).read();
}

bool read(Database& database, std::istream& stream, ReadOptions options) {
    if (!stream.good()) return false;
    std::string text;
    for (std::string line; std::getline(stream, line);) text += line + '\n';
    // A read error ends here, before the database is changed.
    return !stream.bad() && read(database, text, options);
}

} // namespace sdb::dbc
