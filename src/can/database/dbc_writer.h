#pragma once

#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

#include "can/database/signal_database.h"

namespace sdb::dbc {

/// Writes a database as a DBC text, without receivers and most attributes. The caller may change the lines
/// between `collect` and `write`.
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

    /// Makes the lines of the text. Call it only once.
    void collect(const Database& database);
    /// Returns false if the stream has failed.
    bool write(std::ostream& stream) const;

    /// Returns a text as it has to stand between quotes.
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
    /// True for a text in UTF-8, false for Latin-1. The lines of nodes and messages are always UTF-8.
    bool utf8Output = false;

  private:
    void collectNetwork(const Network& network);
    MessageEntry collectMessage(const Message& message);
    std::string collectSignal(const SignalProperties& signal, const std::string& messageId);
    std::string encode(const std::string& line) const;
};

} // namespace sdb::dbc
