#pragma once

class MainFrameActions;

/// Adds the commands that the active panel carries out.
void addPanelCommands(MainFrameActions& actions);
