#pragma once

/// Audits name what the display itself uses a channel for, and not its hidden channels. Called once, at
/// program start.
void plugInNamesInAudits();
