#pragma once

#include <cstdint>

#include "framework/base/can_id.h"

class Setup;

/// An identifier under which a port can send something new: nothing is received, sent or requested under it
/// there. When all are in use, it is `CanTransmitMsg::usualId`.
quor::CanId freeCanId(const Setup& setup, uint32_t port);
