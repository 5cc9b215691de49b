#pragma once

class PredefinedChannelBuilder;

// Create the items for the display's event manager, its CAN ports and its LEDs.

void createEventManager(const PredefinedChannelBuilder& builder);
void ensureEventManager(const PredefinedChannelBuilder& builder);

/// Creates the settings of each CAN port, and an item for its sources.
void ensureConnections(const PredefinedChannelBuilder& builder);
/// Replaces an impossible bit rate of the second port.
void ensureSecondConnection(const PredefinedChannelBuilder& builder);

void ensureLeds(PredefinedChannelBuilder& builder);
