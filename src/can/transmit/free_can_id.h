#pragma once

#include <cstdint>

#include "framework/base/can_id.h"

class Setup;

/// Returns an identifier that isn't received, sent or requested on a port. If all are in use, returns
/// `CanTransmitMsg::usualId`.
quor::CanId freeCanId(const Setup& setup, uint32_t port);
