#pragma once

namespace quorcom {

class Qin;

/// Derives all that a definition's file doesn't hold, once its items are there: its units, its identity, its
/// unsecure pages, and what its objects know of each other. Doing it again changes nothing. Throws an
/// Exception for units that are no XML, or are defined in a circle.
void finishLoad(Qin& definition);

} // namespace quorcom
