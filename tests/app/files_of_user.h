/*
 * Makes the input files that tests of file dialogs choose from. The databases come as text from a
 * function that varies them by version, and a second function writes them to a folder together
 * with a trace that has messages with the same identifiers, and a small picture.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <string>

#include <wx/image.h>

/// Returns a version of a CAN database. Versions differ in identifiers, units and layouts, and some signals
/// are added, removed or renamed.
inline std::string canDatabase(int version) {
    // The index is the version modulo 4, so version 3 has an empty unit.
    constexpr const char* units[] = {"RPM", "rad/s", "lb.ft", ""};
    const std::string engine = std::to_string(version < 2 ? 256 : 512), unit = units[version % 4];
    // The two names change places in odd versions, while the unit and the offset stay with the
    // bits.
    const std::string first = version % 2 ? "Temp" : "Press", second = version % 2 ? "Press" : "Temp";
    std::string text = "BU_: ECU Dash\n\nBO_ " + engine + " Engine: 8 ECU\n";
    text += " SG_ Revs : 7|16@0+ (" + std::to_string(version + 1) + ",0) [0|0] \"" + unit + "\" Dash\n";
    text += " SG_ " + first + " : 16|8@1- (1,0) [0|0] \"bar\" Dash\n";
    text += " SG_ " + second + " : 24|8@1- (1,-40) [0|0] \"°C\" Dash\n";
    if (version != 1) text += " SG_ Gear : 32|4@1- (1,0) [0|0] \"\" Dash\n";
    text += " SG_ Counter : 56|8@1+ (1,0) [0|0] \"\" Dash\n";
    // The sum has bit 31 set, which marks an extended identifier in a DBC file. Version 0 gives
    // 0x18FEF100 and version 3 gives 0x18FEF103.
    text += "\nBO_ " + std::to_string(2566844672 + version) + " Wheels: 8 ECU\n";
    // Version 3 has a plain signal where the others have a multiplexed pair: Left and Right share
    // bits 8 to 19, and Corner tells which one is sent.
    text += version == 3 ? " SG_ Left : 8|12@1+ (0.1,0) [0|0] \"km/h\" Dash\n"
                         : " SG_ Corner M : 0|2@1+ (1,0) [0|0] \"\" Dash\n"
                           " SG_ Left m0 : 8|12@1+ (0.1,0) [0|0] \"km/h\" Dash\n"
                           " SG_ Right m1 : 8|12@1+ (0.1,0) [0|0] \"km/h\" Dash\n";
    text += " SG_ Counter : 56|8@1+ (1,0) [0|0] \"\" Dash\n\n";
    // The value names refer to Gear, so they are left out together with it in version 1.
    if (version != 1) text += "VAL_ " + engine + " Gear -1 \"R\" 0 \"N\" 1 \"First\" ;\n";
    return text;
}

/// Writes files for the dialogs that read files: databases, a trace and a picture.
inline void writeFilesOfUser(const std::filesystem::path& folder) {
    // Whatever the folder held before is deleted, so it must be one that belongs to the test.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    for (int version = 0; version < 4; ++version)
        std::ofstream(folder / ("motor" + std::to_string(version) + ".dbc")) << canDatabase(version);
    // The identifiers are hexadecimal here: 100 is 256, the Engine message of versions 0 and 1,
    // and 200 is 512, that of versions 2 and 3.
    std::ofstream(folder / "trace.asc") << "date Mon Dec 28 02:00:00 2026\nbase hex timestamps absolute\n"
                                           "0.1 1 100 Rx d 8 01 02 03 04 05 06 07 08\n0.2 1 200 Rx d 1 FF\n";
    // Saving as PNG needs this handler. wxWidgets takes ownership of it, and the check keeps it
    // from being added twice.
    if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
    wxImage(40, 20).SaveFile(wxString::FromUTF8((folder / "picture.png").string()), wxBITMAP_TYPE_PNG);
}
