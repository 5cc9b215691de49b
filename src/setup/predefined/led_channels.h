#pragma once

class PredefinedChannelBuilder;

// What ties a setup to the display's event manager, its CAN ports and its LEDs.

void createEventManager(const PredefinedChannelBuilder& builder);
void ensureEventManager(const PredefinedChannelBuilder& builder);

/// Settings for each CAN port, and a node for the sources received on it.
void ensureConnections(const PredefinedChannelBuilder& builder);
/// Replaces one with a bit rate that second ports can't have.
void ensureSecondConnection(const PredefinedChannelBuilder& builder);

void ensureLeds(PredefinedChannelBuilder& builder);
