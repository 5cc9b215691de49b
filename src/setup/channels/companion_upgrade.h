#pragma once

class Setup;

/// Links channels that belong together in setups of older programs, where only their names tell that: the
/// text "Gear_string" and the number "Gear", or "Speed_OnChangeRevert   " and "Speed". Also gives the texts
/// new names. Called during the loading of a setup, before its channels are created.
void upgradeCompanions(Setup& setup);
