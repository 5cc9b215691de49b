#pragma once

#include "graphics/fonts/font_faces_model.h"

/// Lists the faces that bitmap fonts can have, from the PC, the program and embedded files.
class GaugeFontFacesModel : public FontFacesModel {
  public:
    /// Returns the only list. Throws quor::InternalException on any thread but the main thread.
    static GaugeFontFacesModel& instance();

    /// Reads the faces again. Call this before offering them, and after embedding a font.
    void refresh();

  private:
    GaugeFontFacesModel() { refresh(); }
};
