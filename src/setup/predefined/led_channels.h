#pragma once

class PredefinedChannelBuilder;

// Create the items for the display's event manager, its CAN ports and its LEDs.

void createEventManager(const PredefinedChannelBuilder& builder);
void ensureEventManager(const PredefinedChannelBuilder& builder);

/// Creates the settings of each CAN port, and an item for the sources that are received on it.
void ensureConnections(const PredefinedChannelBuilder& builder);
/// Replaces the bit rate of the second port if it isn't possible there.
void ensureSecondConnection(const PredefinedChannelBuilder& builder);

void ensureLeds(PredefinedChannelBuilder& builder);
