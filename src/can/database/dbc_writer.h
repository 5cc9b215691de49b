#pragma once

#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

#include "can/database/signal_database.h"

namespace sdb::dbc {

/// Makes a DBC text of a database. Between `collect` and `write` the caller may change the lines.
///
/// Of all attributes it tells only the network's name and the messages' cycle times, and it names no
/// receivers. Numbers read back exactly. Several networks read back as one.
class Writer {
  public:
    using Lines = std::vector<std::string>;

    struct MessageEntry {
        std::string line;
        Lines signals{};
    };
    struct NetworkEntry {
        std::string bitTiming{};
        std::string nodes{};
        std::vector<MessageEntry> messages{};
    };

    /// Once for each writer.
    void collect(const Database& database);
    /// False when the stream has failed.
    bool write(std::ostream& stream) const;

    /// What stands between the quotes of a text. One that ends in a backslash gets a blank behind it.
    static std::string escapeQuotes(std::string_view text);

    std::string version;
    Lines namespaceKeywords;
    std::vector<NetworkEntry> networks;
    Lines comments;
    Lines attributeDefinitions;
    Lines attributeDefaults;
    Lines attributeValues;
    Lines valueDescriptions;
    Lines signalValueTypes;
    bool cycleTimeAttributesUsed = false;
    /// Otherwise Latin-1, with "_" for all that it lacks. The lines of nodes and messages stay UTF-8.
    bool utf8Output = false;

  private:
    void collectNetwork(const Network& network);
    MessageEntry collectMessage(const Message& message);
    std::string collectSignal(const SignalProperties& signal, const std::string& messageId);
    std::string encode(const std::string& line) const;
};

} // namespace sdb::dbc
