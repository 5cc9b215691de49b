#pragma once

/// Makes audits show the display's functions that use a channel, instead of its hidden channels. Called once
/// when the program starts.
void plugInNamesInAudits();
