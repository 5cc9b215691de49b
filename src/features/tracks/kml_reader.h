#pragma once

#include "features/tracks/track_definition.h"

/// Reads a track that was drawn in a map program and saved as KML or KMZ. A path named "Track" is its
/// outline. Paths with two points are its lines, with names such as "Start/Finish" or "Split 1". The track's
/// name is that of its KML folder, or else of the file.
///
/// Can be called in any thread. Throws a quor::Exception with a text for the user if something is wrong with
/// the drawing.
TrackDefinition readKmlTrack(const quor::String& path);
