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
    quor::GuardedPtr<SetupChannel> channel{}; ///< that a signal is to send

    /// Null for a row of something else.
    template <class Object>
    Object* as() const {
        Object* const* const found = std::get_if<Object*>(&object);
        return found ? *found : nullptr;
    }
};

/// A CAN database as a tree of networks, the nodes that send, their messages and signals. Ticks are the
/// database's `selected` flags at once.
class ImportDbcModel final : public ImportTreeModel<ImportDbcNode> {
  public:
    /// With a setup, which outlives it, a second column lets the user choose a channel for each signal.
    explicit ImportDbcModel(Setup* channelsOf = nullptr);

    /// A DBC file or a protected one, with all rows ticked. Throws a quor::Exception when it can't be read or
    /// has no network; the model stays as it was then.
    void load(const quor::String& path);
    void load(const CanDatabaseFile& file);
    /// The same for a DBC text. The name stands for a network without one.
    void loadText(std::string_view text, const quor::String& name);

    const sdb::Database& database() const { return *content; }
    bool isProtected() const { return wasProtected; }
    /// What couldn't be read as it stands, a line of text for each, and which line of the file it is.
    const std::vector<quor::String>& faults() const { return foundFaults; }

    /// In the tree's order.
    std::vector<Node*> signalRows() const;
    /// The signals for which there is a reason can't be ticked, and have it as their tool tip.
    void refuseSignals(const std::function<quor::String(const sdb::Signal&)>& reasonFor);

    int columnSpan(const quor::ModelIndex& index) const override;
    /// The messages of all but small files start closed.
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
