#pragma once

/// Makes audits show names that users know, such as "Page Select", instead of those of hidden items.
void plugInNamesInAudits();
