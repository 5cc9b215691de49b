#pragma once

#include <optional>
#include <unordered_map>

#include "can/layout/column_choice.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/panels/item_list_model.h"

/// The table of the signals of a message that the display sends. Colours mark signals whose channel is
/// missing, that don't fit into the frame, or that overlap.
class CanTransmitSignalsModel final : public ItemListModel {
  public:
    /// The program's settings store these numbers, so they must not change.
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
        quor::String sample;  ///< a text that is as wide as the column
    };

    /// Makes a table with the default columns for byte-aligned messages.
    CanTransmitSignalsModel();

    static ColumnChoice defaultColumns(CanTransmitFormat format);
    /// Both functions throw a quor::InternalException for an unknown number.
    static Heading headingOf(int id, CanTransmitFormat format);
    Column makeColumn(int id, CanTransmitFormat format) const;

    /// Finds out which signals overlap, and their names in DBC files. Call it after each change of the setup.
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
