#pragma once

class UnifiedChannel;

/// Makes what the program keeps for a channel fit it: the number behind a text, the value in the units that
/// the user wants, and the stage that converts the source's units to those that the channel takes. Only what
/// has to change is written, as a part of the step that is open. Throws a quor::Exception for a channel that
/// can't have what it needs: no name leads to it, or the setup is full.
void updateCompanions(UnifiedChannel& channel);
