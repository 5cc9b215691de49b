#pragma once

class Setup;

/// Links the channels of older setups that belong together only by their names: the text "Gear_string" and
/// the number "Gear", or "Speed_OnChangeRevert   " and "Speed". Also gives the texts new names. Called during
/// the loading of a setup, before its channel objects are created.
void upgradeCompanions(Setup& setup);
