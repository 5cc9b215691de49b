#pragma once

#include "can/receive/can_port_setup.h"
#include "framework/base/transfer_log.h"

namespace sdb {
struct Database;
}

/// What the messages that are ticked in a database need of their bus, and a port doesn't have: their bit
/// rate, CAN FD, and J1939.
TransferLog lacksOfBus(const sdb::Database& database, const CanPortSetup& port);
