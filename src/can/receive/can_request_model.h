#pragma once

#include <cstdint>

#include "can/layout/can_id_column.h"

/// The table of the requests of one CAN port.
class CanRequestModel final : public ItemListModel {
  public:
    enum ColumnId { Name, When, Id, Length, FirstByte };

    CanRequestModel();

    /// Takes effect at the next refresh.
    void setPort(uint32_t newPort) { port = newPort; }

  private:
    void eraseItem(SetupItem& item) override;

    Column& addColumn(int id, const quor::String& title, const quor::String& helpKey,
                      const quor::String& sizeText);
    void addNameColumn();
    void addWhenColumn();
    void addLengthColumn();
    void addByteColumn(unsigned number);

    uint32_t port = 0;
    CanIdColumn idColumn;
};
