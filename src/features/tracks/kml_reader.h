#pragma once

#include "features/tracks/track_definition.h"

/// Reads a track that was drawn in a map program and saved as KML or KMZ. A path named "Track" is its
/// outline. Paths with two points are its lines: "Start/Finish", "Start", "Finish", and all with names that
/// begin with "split". The track has the name and description of its folder. If there is no folder, it has
/// the file's name.
///
/// Can be called in any thread. Throws a quor::Exception with a text for the user if something is wrong with
/// the drawing.
TrackDefinition readKmlTrack(const quor::String& path);
