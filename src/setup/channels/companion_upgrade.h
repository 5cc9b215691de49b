#pragma once

class Setup;

/// Links channels of older setups that only belong together by their names, such as the text "Gear_string"
/// and the number "Gear". Call it before the setup's channel objects are created.
void upgradeCompanions(Setup& setup);
