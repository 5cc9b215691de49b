#pragma once

#include "graphics/fonts/font_faces_model.h"

/// Lists the faces that bitmap fonts can have: those of the PC, the program's own, and those of embedded
/// files.
class GaugeFontFacesModel : public FontFacesModel {
  public:
    /// Returns the only list, which is filled on first use. Throws quor::InternalException on any thread but
    /// the main one.
    static GaugeFontFacesModel& instance();

    /// Reads the faces again. Call this before offering them, and after embedding a font.
    void refresh();

  private:
    GaugeFontFacesModel() { refresh(); }
};
