#pragma once

#include <unordered_map>

#include "can/layout/can_id_column.h"
#include "can/layout/can_message_layout.h"
#include "can/layout/column_choice.h"
#include "can/receive/can_port_setup.h"

/// Received signals among the channels of a group, with the columns that they can have. They stand as in
/// their frames, also where a column that sorts them has equal cells. Colours and tool tips warn of signals
/// that collide.
class CanSignalsModel final : public ItemListModel {
  public:
    /// The program's settings hold these numbers.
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

    /// Begins with the mode's default columns.
    explicit CanSignalsModel(CanSignalMode mode);

    static ColumnChoice defaultColumns(CanSignalMode mode);
    /// Throws a quor::InternalException for a number that no column has.
    Column makeColumn(int id);

    /// What is listed from the next refresh on. Call it after each change of the setup.
    void setMessages(std::vector<CanMessage> newMessages, bool showsPredefined);
    /// Also with the signals that aren't listed. Null for an item of none.
    const CanMessage* messageOf(const Row& item) const;
    /// Empty when nothing is wrong with the signal.
    quor::String warningText(const Row& item) const;

  private:
    struct Place {
        size_t message;
        int field;
        bool isListed;
        size_t rank = 0; ///< among all signals, by their places in the frames
    };

    void eraseItem(SetupItem& item) override;
    void rankSignals();
    Column plainColumn(int id);
    void addWarnings(Column& column) const;
    bool hasAliases(const Row& item) const;

    CanIdColumn idColumn;
    std::vector<CanMessage> messages;
    std::unordered_map<const SetupItem*, Place> places;
    mutable std::unordered_map<size_t, std::vector<bool>> overlapping; // of the messages that were drawn
};
