#pragma once

#include "can/layout/can_id_column.h"
#include "can/transmit/can_transmit_msg.h"

/// The table of the messages that a port sends. Protected messages aren't listed.
class CanTransmitModel final : public ItemListModel {
  public:
    /// The program's settings store these numbers, so they must not change.
    enum ColumnId { Enable, Message, Rate, Id, Length, WaitForAll, CanFd, Brs, Format };

    CanTransmitModel();

    /// Takes effect at the next refresh.
    void setPort(uint32_t number) { port = number; }
    bool showsCanFd() const { return hasCanFdColumns; }
    /// Makes all columns again, without a notification.
    void buildColumns(bool withCanFd);

  private:
    void eraseItem(SetupItem& item) override;
    Column plainColumn(ColumnId id);

    CanIdColumn idColumn;
    uint32_t port = 0;
    bool hasCanFdColumns = false;
};
