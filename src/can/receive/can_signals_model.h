#pragma once

#include <unordered_map>

#include "can/layout/can_id_column.h"
#include "can/layout/can_message_layout.h"
#include "can/layout/column_choice.h"
#include "can/receive/can_port_setup.h"

/// The table of received signals. They are sorted by their places in the frames, except in OBD-II mode.
/// Colours and tool tips warn of signals that share bits.
class CanSignalsModel final : public ItemListModel {
  public:
    /// The program's settings store these numbers, so they must not change.
    enum ColumnId {
        Name = 0,
        Id = 1,
        StartBit = 2,
        Length = 3,
        ValueType = 4,
        ByteOrder = 5,
        Multiplex = 6,
        Scalar = 8,
        Offset = 9,
        Reciprocal = 10,
        BaseUnits = 11,
        ObdiiName = 12,
        RequestRate = 13,
        InitialValue = 14,
        Filter = 15,
        CanFd = 16,
        Conversion = 17
    };

    /// Makes a table with the default columns of a mode.
    explicit CanSignalsModel(CanSignalMode mode);

    static ColumnChoice defaultColumns(CanSignalMode mode);
    /// Makes a column. Throws a quor::InternalException for an unknown number.
    Column makeColumn(int id);

    /// Sets the messages whose signals the next refresh lists. Call it after each change of the setup.
    void setMessages(std::vector<CanMessage> newMessages, bool showsPredefined);
    /// Returns the message of a signal; null if there is none.
    const CanMessage* messageOf(const Row& item) const;
    /// Returns a text about what is wrong with a signal; empty if nothing is.
    quor::String warningText(const Row& item) const;

  private:
    struct Place {
        size_t message;
        int field;
        bool isListed;
        size_t rank = 0; ///< the signal's place in the default order
    };

    void eraseItem(SetupItem& item) override;
    void rankSignals();
    Column plainColumn(int id);
    void addWarnings(Column& column) const;
    bool hasAliases(const Row& item) const;

    CanIdColumn idColumn;
    std::vector<CanMessage> messages;
    std::unordered_map<const SetupItem*, Place> places;
    mutable std::unordered_map<size_t, std::vector<bool>> overlapping; // which fields of a message overlap
};
