#pragma once

class Setup;

/// Older programs told by names alone which channels belong together: the text "Gear_string" and the number
/// "Gear", or "Speed_OnChangeRevert   " and "Speed". Makes such channels refer to one another, and gives the
/// texts names that fit. A part of loading a setup, before its channels are made.
void upgradeCompanions(Setup& setup);
