#pragma once

#include <optional>
#include <unordered_map>

#include "can/layout/column_choice.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/panels/item_list_model.h"

/// The signals of a message that the display sends, with the columns that they can have. Colours show what is
/// missing, doesn't fit or collides.
class CanTransmitSignalsModel final : public ItemListModel {
  public:
    /// The program's settings hold these numbers.
    enum ColumnId {
        Channel,
        Type,
        Position,
        Scalar,
        Offset,
        Units,
        DbcScalar,
        DbcOffset,
        BitLength,
        Encoding,
        ByteOrder,
        ExportUnits,
        Identifier,
        Summary
    };

    struct Heading {
        quor::String title;
        quor::String helpKey; ///< may be empty
        quor::String sample;  ///< as wide as the column
    };

    /// Begins with the default columns of byte-aligned messages.
    CanTransmitSignalsModel();

    static ColumnChoice defaultColumns(CanTransmitFormat format);
    /// Both throw a quor::InternalException for a number that no column has.
    static Heading headingOf(int id, CanTransmitFormat format);
    Column makeColumn(int id, CanTransmitFormat format) const;

    /// Finds what the signals owe to one another. Call it after each change of the setup.
    void setMessage(const CanTransmitMsg& message);

  private:
    struct Standing {
        quor::String dbcIdentifier;
        bool isOverlapping = false;
    };

    void eraseItem(SetupItem& item) override;
    Column plainColumn(int id) const;
    Standing standingOf(const CanTransmitSignal& signal) const;
    std::optional<quor::ColourRgba> backgroundOf(const CanTransmitSignal& signal, int id) const;

    std::unordered_map<Row, Standing> standings;
};
