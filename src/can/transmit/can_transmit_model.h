#pragma once

#include "can/layout/can_id_column.h"
#include "can/transmit/can_transmit_msg.h"

/// The messages that a port sends, among the channels of a group. Protected ones aren't listed.
class CanTransmitModel final : public ItemListModel {
  public:
    /// The program's settings hold these numbers.
    enum ColumnId { Enable, Message, Rate, Id, Length, WaitForAll, CanFd, Brs, Format };

    CanTransmitModel();

    /// Counts from the next refresh on.
    void setPort(uint32_t number) { port = number; }
    bool showsCanFd() const { return hasCanFdColumns; }
    /// Makes all columns anew, and tells nobody.
    void buildColumns(bool withCanFd);

  private:
    void eraseItem(SetupItem& item) override;
    Column plainColumn(ColumnId id);

    CanIdColumn idColumn;
    uint32_t port = 0;
    bool hasCanFdColumns = false;
};
