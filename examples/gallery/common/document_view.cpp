/*
 * Shows a TKVZDocumentView that scrolls credits from an RTF file over a sky.
 */
#include "common/controls/document_view.h"
#include "platform/base/files.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace common;

// Line breaks in the source mean nothing in RTF; \par ends a paragraph, and \'e9 is a letter by
// its code.
constexpr char kCredits[] = R"({\rtf1\ansi{\fonttbl{\f0\fswiss\fcharset0 Arial;}}{\*\generator Gallery}
Summer in the mountains\par\par
Photographs\par Ren\'e9 and Zo\'eb\par\par
Music\par "tune.ogg", composed by a program\par\par
{\b The way}\par
We left the village before sunrise, crossed the river on the old bridge and climbed until the last trees were below us. \par\par
Thank you for watching.\par})";

// A sky that gets lighter towards the ground.
TBitmap Sky()
{
    TBitmap picture(64, 64);
    TCanvas(picture).GradientDown(picture.Area(), Hex(0xAFCBFF), Hex(0xFFFFFF));
    return picture;
}

Sample const sample("common.TKVZDocumentView",
    [](Stage& stage) {
        // Static, so that the folder outlasts this function, as the view does.
        static base::TempFolder const folder;
        std::string const file = folder.Location() / "credits.rtf";
        base::ReplaceFile(file, kCredits);
        auto* const view = stage.Add<TKVZDocumentView>({10, 10, 310, 230});
        view->FileName = file;
        view->Font = TFont{"Arial", -12, {}};
        view->PictureBack = Sky();
        view->ScrollSpeed = 16;
        stage.GrowWithWindow();
        view->Execute();
        // Moves on after the start, so that the credits are seen on their way.
        Clock::Main().Advance(12'000);
    },
    {320, 240});

}
}
