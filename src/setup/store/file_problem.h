#pragma once

#include "setup/store/session.h"

/// Why a store's file couldn't be opened, and what its user can do about it. Asked right after the failure.
quor::String describeFileProblem(const Velmora5::Session& failed, const quor::String& path);
