#pragma once

#include <cstdint>

#include "can/layout/can_id_column.h"

/// The requests of one CAN port among the channels of a group.
class CanRequestModel final : public ItemListModel {
  public:
    enum ColumnId { Name, When, Id, Length, FirstByte };

    CanRequestModel();

    /// From the next refresh on.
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
