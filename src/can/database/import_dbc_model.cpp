/*
 * Turns DBC text into a tree of networks, senders, messages and signals, and keeps the tree's
 * ticks in step with the database. `show` parses into a separate database, and replaces the old
 * content only once that has worked. The rows are then added from the top down, while their tick
 * states are gathered from the signals up. The rows hold plain pointers into `content`, so the
 * database and the rows must be replaced together. Refusals are applied later by `refuseSignals`,
 * from reasons that the caller supplies.
 */
#include "can/database/import_dbc_model.h"

#include <algorithm>
#include <ranges>

#include "can/database/can_database_file.h"
#include "can/database/dbc_reader.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "framework/base/can_id.h"
#include "framework/base/exception.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/pickers/channel_cell_editor.h"

using quor::String;
using quor::translate;

namespace {

/// Reads a DBC text and returns its faults. Throws if the reader gives up, with the last fault as the reason.
std::vector<String> readDatabase(sdb::Database& database, std::string_view text) {
    // The number of the line on which the text stops: "a\nb" gives 2, and "a\nb\n" gives 3.
    const auto lineWithoutEnd = uint32_t(std::ranges::count(text, '\n') + 1);
    std::vector<String> faults;
    String latest;
    const auto report = [&](uint32_t line, const String& fault) {
        latest = translate("Line %0: %1").arg(line).arg(fault);
        // The fault of a cut-off file comes first, as dialogs only show the first faults.
        faults.insert(line == lineWithoutEnd ? faults.begin() : faults.end(), latest);
    };
    bool isRead = false;
    try {
        // A result of false and the two exceptions below end alike: `isRead` stays false, and
        // `latest` becomes the reason. If the reader succeeds, its faults are returned and don't
        // stop the loading.
        isRead = sdb::dbc::read(database, text, {.report = report});
    } catch (const quor::narrow_cast_error&) {
        // The reader has reported the reason, here and in the next case.
    } catch (const std::logic_error&) {
    }
    if (!isRead)
        throw quor::Exception(translate("This file can't be read.") +
                              (latest.empty() ? String() : "\n\n" + latest));
    return faults;
}

/// Removes a message that is never sent. Editors of DBC files use it for signals that belong to no message.
void dropLooseSignals(sdb::Network& network) {
    constexpr uint32_t looseSignalsId = 0xC0000000;
    for (auto next = network.messages.begin(); next != network.messages.end();) {
        // `next` moves on before the removal, so that it never refers to the removed message.
        const sdb::Message& message = *next++;
        if (message.id == looseSignalsId || message.name == "VECTOR__INDEPENDENT_SIG_MSG")
            network.removeMessage(message);
    }
}

/// Corrects values that have texts. In a signal of four bits, some programs write 15 for -1, or -1 for 15.
void foldTextNumbers(sdb::SignalProperties& signal) {
    constexpr int wholeLength = 64;
    // A length of 0 would make the shift below invalid, and an unsigned range of 64 bits doesn't
    // fit into an int64_t.
    if (signal.valueType != sdb::SignalValueType::Integer || signal.length == 0 ||
        signal.length >= wholeLength)
        return;
    // The range is added in halves, since that of 63 bits is too large for an int64_t.
    const int64_t half = int64_t(1) << (signal.length - 1);
    // With four bits, `half` is 8. The range is -8 to 7 if the signal is signed, otherwise 0 to 0
    // + 7 + 8 = 15.
    const int64_t least = signal.isSigned ? -half : 0;
    const int64_t most = least + (half - 1) + half;
    // A copy, so that each number is compared with those in the file and not with numbers that
    // this loop has already changed.
    const std::vector<sdb::ValueDescription> told = signal.valueDescriptions;
    for (sdb::ValueDescription& text : signal.valueDescriptions) {
        int64_t folded = text.value;
        // Only applies to unsigned signals: with four bits, -1 becomes -1 + 8 + 8 = 15, while -9
        // stays.
        if (folded < least && folded >= -half) folded = folded + half + half;
        // Only applies to signed signals: with four bits, 15 becomes 15 - 8 - 8 = -1, while 16
        // stays. The comparison subtracts `half` first, because twice `half` would overflow at 63
        // bits.
        if (folded > most && folded - half < half) folded = folded - half - half;
        // If 15 and -1 both have texts in a signed signal, 15 stays, as two texts would otherwise
        // share one number. A number within the range finds itself here and stays too.
        if (std::ranges::find(told, folded, &sdb::ValueDescription::value) == told.end()) text.value = folded;
    }
}

String labelOfSender(const sdb::Node& node) {
    if (node.name.empty()) return "No Tx Node Assigned";
    return node.name == sdb::noNodeName ? String("Default Node") : String(node.name);
}

String labelOfMessage(const sdb::Message& message) {
    return String(message.name) + " (" + quor::formatCanId(message.canId()) + ")";
}

/// Appends the rows, sorted by their labels, and returns them.
std::vector<ImportDbcModel::Node*> appendSortedRows(ImportDbcModel::Node& parent,
                                                    std::vector<ImportDbcNode> rows) {
    // Each label is paired with its row's place, so equal labels keep the order of the file: "b",
    // "a", "a" gives the places 1, 2, 0. The comparison is by UTF-16 units, which puts "Z" before
    // "a".
    std::vector<std::pair<std::u16string, size_t>> order;
    for (const ImportDbcNode& row : rows)
        order.emplace_back(quor::encodeUtf16(row.label.view()), order.size());
    std::ranges::sort(order);
    std::vector<ImportDbcModel::Node*> added;
    for (const auto& [label, place] : order) added.push_back(parent.appendChild(std::move(rows[place])));
    return added;
}

} // namespace

ImportDbcModel::ImportDbcModel(Setup* channelsOf) : ImportTreeModel(translate("Import")) {
    if (channelsOf) addChannelColumn(*channelsOf);
}

void ImportDbcModel::addChannelColumn(Setup& setup) {
    traits().closeAfterEdit = true;
    auto& column = traits().columns.emplace_back();
    column.text = translate("Channel");
    column.textGetter = [](const ImportDbcNode& row) {
        return row.channel ? row.channel->unifiedChannel()->name() : String();
    };
    column.flagsGetter = [](const ImportDbcNode& row) {
        const bool canBeSent = row.as<sdb::Signal>() && !row.isRefused;
        return canBeSent ? quor::ModelFlag::OrdinaryCell : quor::ModelFlag::ReadOnlyCell;
    };
    column.editorFactory = [this, &setup](ImportDbcNode& row, const auto& cell) -> wxWindow* {
        if (!row.as<sdb::Signal>()) return nullptr;
        // The callback holds the node itself and not `row`, and works out the index anew when a
        // channel is chosen.
        const auto set = [this,
                          node = quor::RCPtr<Node>(nodeOf(cell.index))](const quor::RCPtr<SetupItem>& item) {
            node->value.channel = channelOfItem(item);
            notifyIndexChanged(indexOfNode(node.get()));
        };
        return createChannelEdit(cell, setup, row.channel ? row.channel->item() : nullptr, set,
                                 {.filter = canTransmitSourceFilter});
    };
}

// ---- Loading

void ImportDbcModel::load(const String& path) {
    load(readCanDatabaseFile(path));
}

void ImportDbcModel::load(const CanDatabaseFile& file) {
    show(file.dbcText, file.name, file.isProtected);
}

void ImportDbcModel::loadText(std::string_view text, const String& name) {
    show(text, name, false);
}

void ImportDbcModel::show(std::string_view text, const String& name, bool isSecret) {
    auto read = std::make_unique<sdb::Database>();
    // This line and the next may throw, so both come before `clear`.
    std::vector<String> faults = readDatabase(*read, text);
    if (read->networks.empty()) throw quor::Exception(translate("No CAN networks present in this file."));
    // The old rows point into the old database, so they must go before `content` is replaced.
    clear();
    beginRebuild();
    content = std::move(read);
    foundFaults = std::move(faults);
    // Must be set before rows are added, since `addMessageRows` leaves the CAN IDs out of the
    // labels of a protected file.
    wasProtected = isSecret;
    // `addMessageRows` only adds to these counts, and `isExpanded` uses them for the whole file.
    messageCount = signalCount = 0;
    for (sdb::Network& network : content->networks) {
        // Has to happen before the rows are made, or a row could point to a removed message.
        dropLooseSignals(network);
        for (sdb::Message& message : network.messages)
            for (sdb::Signal& signal : message.signals) foldTextNumbers(signal.properties);
        const String label = network.name.empty() ? name : String(network.name);
        addNodeRows(*root()->appendChild({{ImportRow::Kind::Bus, label}, &network}), network);
    }
    followChildren(*root());
    endRebuild();
}

void ImportDbcModel::addNodeRows(Node& parent, sdb::Network& network) {
    std::vector<ImportDbcNode> rows;
    for (sdb::Node& node : network.nodes)
        if (!node.messages.empty()) rows.push_back({{ImportRow::Kind::Node, labelOfSender(node)}, &node});
    for (Node* const row : appendSortedRows(parent, std::move(rows)))
        addMessageRows(*row, *row->value.as<sdb::Node>());
    followChildren(parent);
}

void ImportDbcModel::addMessageRows(Node& parent, const sdb::Node& node) {
    std::vector<ImportDbcNode> rows;
    for (sdb::Message* const message : node.messages) {
        const String label = wasProtected ? String(message->name) : labelOfMessage(*message);
        rows.push_back({{ImportRow::Kind::Message, label, String(message->comment)}, message});
    }
    for (Node* const row : appendSortedRows(parent, std::move(rows))) {
        std::vector<ImportDbcNode> signals;
        for (sdb::Signal& signal : row->value.as<sdb::Message>()->signals) {
            const sdb::SignalProperties& told = signal.properties;
            const auto state = signal.selected ? ImportCheckState::Ticked : ImportCheckState::Unticked;
            signals.push_back(
                {{ImportRow::Kind::Signal, String(told.name), String(told.comment), state}, &signal});
        }
        ++messageCount;
        signalCount += appendSortedRows(*row, std::move(signals)).size();
        // The tick states go up step by step: the message here, then its sender, the network and
        // finally the root. Each call needs the rows below it to be complete.
        followChildren(*row);
    }
    followChildren(parent);
}

// ---- Ticks

void ImportDbcModel::applySelection(const ImportDbcNode& row) {
    // A partly ticked row counts as off here.
    const bool isOn = row.checkState == ImportCheckState::Ticked;
    const auto select = [&]<class Object>(Object object) {
        if constexpr (std::is_pointer_v<Object>)
            object->setSelected(isOn);
        else
            content->setAllSelected(isOn);
    };
    std::visit(select, row.object);
}

std::vector<ImportDbcModel::Node*> ImportDbcModel::signalRows() const {
    std::vector<Node*> rows;
    for (Node* node = root(); node; node = node->next())
        if (node->value.as<sdb::Signal>()) rows.push_back(node);
    return rows;
}

void ImportDbcModel::refuseSignals(const std::function<String(const sdb::Signal&)>& reasonFor) {
    std::vector<Node*> others;
    for (Node* node = root(); node; node = node->next()) {
        const sdb::Signal* const signal = node->value.as<sdb::Signal>();
        const String reason = signal ? reasonFor(*signal) : String();
        if (!signal) others.push_back(node);
        // An empty reason doesn't lift an earlier refusal.
        if (!reason.empty()) refuse(*node, reason);
    }
    // `others` lists parents before their children. In reverse, a message is settled before its
    // sender, so a refusal can climb up to the root.
    for (Node* const node : others | std::views::reverse) {
        followChildren(*node);
        int refused = 0;
        for (int row = 0; row < node->childCount(); ++row) refused += node->child(row)->value.isRefused;
        // A message with 3 of 3 signals refused is refused itself, one with 2 of 3 isn't. The
        // first condition spares rows without children.
        if (refused > 0 && refused == node->childCount())
            refuse(*node, translate("None of these signals can be imported."));
    }
    notifyChanged();
}

void ImportDbcModel::refuse(Node& node, const String& reason) {
    // Replaces the comment that the row has shown so far. `ImportDbcDialog::leftOut` counts the
    // signals by this text.
    node.value.detail = reason;
    node.value.isRefused = true;
    tick(node, false);
}

// ---- For views

int ImportDbcModel::columnSpan(const quor::ModelIndex& index) const {
    const Node* const node = nodeOf(index);
    if (!node || node->value.as<sdb::Signal>()) return 1;
    // In a tree with two columns, the first cell of a network, sender or message spans both, and
    // the second gets 0.
    return index.column() == 0 ? columnCount() : 0;
}

bool ImportDbcModel::isExpanded(const quor::ModelIndex& index) const {
    const Node* const node = nodeOf(index);
    // 23 signals in 4 messages are expanded; a 24th signal or a fifth message keeps all messages
    // closed.
    return !node || !node->value.as<sdb::Message>() || (signalCount < 24 && messageCount < 5);
}
