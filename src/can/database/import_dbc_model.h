#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <variant>

#include "can/database/import_tree_model.h"
#include "can/database/signal_database.h"

class Setup;
class SetupChannel;
struct CanDatabaseFile;

struct ImportDbcNode : ImportRow {
    std::variant<std::monostate, sdb::Network*, sdb::Node*, sdb::Message*, sdb::Signal*> object{};
    quor::GuardedPtr<SetupChannel> channel{}; ///< the channel that a signal is to send

    /// Returns the row's object; null if the object has another type.
    template <class Object>
    Object* as() const {
        Object* const* const found = std::get_if<Object*>(&object);
        return found ? *found : nullptr;
    }
};

/// A CAN database as a tree of networks, the nodes that send, their messages and signals. When a row is
/// ticked or unticked, the database's `selected` flags change at once.
class ImportDbcModel final : public ImportTreeModel<ImportDbcNode> {
  public:
    /// If a setup is given, a second column lets the user choose a channel for each signal. The setup must
    /// outlive the model.
    explicit ImportDbcModel(Setup* channelsOf = nullptr);

    /// Loads a DBC file or a protected one. All signals are ticked, except damaged ones. Throws a
    /// quor::Exception if the file can't be read or has no network; the model is unchanged then.
    void load(const quor::String& path);
    void load(const CanDatabaseFile& file);
    /// Loads a DBC text in the same way. The name is shown for a network that has none.
    void loadText(std::string_view text, const quor::String& name);

    const sdb::Database& database() const { return *content; }
    bool isProtected() const { return wasProtected; }
    /// Returns a text for each faulty line of the file, with the line's number.
    const std::vector<quor::String>& faults() const { return foundFaults; }

    /// Returns the rows of all signals, in the tree's order.
    std::vector<Node*> signalRows() const;
    /// Calls `reasonFor` for each signal. If it returns a text, the signal can't be ticked, and has the text
    /// as its tool tip.
    void refuseSignals(const std::function<quor::String(const sdb::Signal&)>& reasonFor);

    int columnSpan(const quor::ModelIndex& index) const override;
    /// At first, messages are only expanded if the file is small.
    bool isExpanded(const quor::ModelIndex& index) const override;

  private:
    void addChannelColumn(Setup& setup);
    void show(std::string_view text, const quor::String& name, bool isSecret);
    void addNodeRows(Node& parent, sdb::Network& network);
    void addMessageRows(Node& parent, const sdb::Node& node);
    void refuse(Node& node, const quor::String& reason);
    void applySelection(const ImportDbcNode& row) override;

    std::unique_ptr<sdb::Database> content = std::make_unique<sdb::Database>();
    std::vector<quor::String> foundFaults;
    bool wasProtected = false;
    size_t messageCount = 0;
    size_t signalCount = 0;
};
