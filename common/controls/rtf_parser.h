#pragma once

#include "platform/ui/draw/canvas.h"

namespace common {

using namespace ui;

// The plain text of an RTF document, broken into lines.
class RFTParser {
public:
    enum Result {
        prDone = 0,
        prNotOpened = 1, // a group ends that never began
        prNotClosed = 3, // a group never ends
        prBadByte = 4, // two hexadecimal digits were expected
        prCutOff = 7, // in the middle of a control word
        prNoFile = 8
    };

    // Lays the text out in the canvas's font, in lines as wide as its clip. A damaged document leaves no text.
    Result Read(std::string_view document, const TCanvas& canvas);
    int Height() const { return height_; }
    // From a row of the text on.
    void Draw(TCanvas& canvas, int top = 0) const;

    // Reads a file and draws it. Answers with the height, or -1 when there is no text; else with what is wrong.
    int Parse(const std::string& file_name, TCanvas& canvas);

private:
    class Reader;
    struct Word {
        TPoint place;
        std::string text;
    };

    std::vector<Word> words_; // from the top down
    int height_ = 0;
};

}
