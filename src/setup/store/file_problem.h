#pragma once

#include "setup/store/session.h"

/// Describes why a store's file couldn't be opened, and what the user can do about it. Call it right after
/// the failure.
quor::String describeFileProblem(const Velmora5::Session& failed, const quor::String& path);
