#pragma once

#include <cstdint>

#include "framework/base/can_id.h"

class Setup;

/// Returns the port's first free standard identifier from `CanTransmitMsg::usualId` on. If there is none,
/// returns `usualId`.
quor::CanId freeCanId(const Setup& setup, uint32_t port);
