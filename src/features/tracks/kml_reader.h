#pragma once

#include "features/tracks/track_definition.h"

/// Reads a track that was drawn in a map program and saved as KML or, packed, as KMZ. A path named "Track" is
/// its outline. Paths of two points are the lines: "Start/Finish", "Start", "Finish", and all whose names
/// begin with "split". A folder's name and description are the track's; without one, the file has its name.
///
/// Any thread may read. Throws a quor::Exception that tells the user what is wrong with the drawing.
TrackDefinition readKmlTrack(const quor::String& path);
