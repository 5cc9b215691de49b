/*
 * Builds small KML texts for tests: paths are made first, joined as the content of a folder and
 * then wrapped into a document.
 */
#pragma once

#include <string>

#include "framework/base/numbers.h"

/// Returns a path as map programs write it.
inline std::string drawnPath(const std::string& name, const std::string& coordinates) {
    return "<Placemark><name>" + name + "</name><LineString><coordinates>" + coordinates +
           "</coordinates></LineString></Placemark>\n";
}

inline std::string drawnKml(const std::string& folderContent) {
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
           "<kml xmlns=\"http://www.opengis.net/kml/2.2\"><Document><Folder>\n" +
           folderContent + "</Folder></Document></kml>\n";
}

/// Returns a round course. Cars cross its start/finish line to the east, at this place.
inline std::string drawnTrack(const std::string& name, double longitude, double latitude) {
    // Offsets are thousandths of a degree: 2.5 east of longitude 5 gives "5.0025000". The space at
    // the end separates the points.
    const auto point = [&](double east, double north) {
        const quor::String text = quor::formatDouble(longitude + east / 1000, 'f', 7) + "," +
                                  quor::formatDouble(latitude + north / 1000, 'f', 7) + ",0 ";
        return text.toUtf8();
    };
    // The course repeats its first point to close the loop, which makes seven points. The start
    // line is drawn northwards and the split southwards, since the course runs east at the one and
    // west at the other.
    return drawnKml("<name>" + name + "</name>" +
                    drawnPath("Track", point(0, 0) + point(2, 0.2) + point(2.5, 1.2) + point(1, 2) +
                                           point(-1.5, 1.4) + point(-1.8, 0.3) + point(0, 0)) +
                    drawnPath("Start/Finish", point(0, -0.06) + point(0, 0.06)) +
                    drawnPath("Split 1", point(1, 2.06) + point(1, 1.94)));
}
