// Takes bytes for an RTF document: none may crash its reader or the view that shows it, and a damaged one has no text.
// The tests call this with damaged documents. For a longer search let clang drive it, from the root folder and after a
// release build:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -I. $(pkg-config --cflags --libs pangocairo libpng)
//         -o document_fuzz tests/common/controls/document_fuzz.cpp tests/sanitizers.cpp
//         common/controls/{rtf_parser,document_view,hand_cursor}.cpp
//         platform/ui/{core,draw,control,host/headless}/*.cpp platform/graphics/{,files/}*.cpp -Lbuild/release/lib
//         -Wl,-rpath,build/release/lib -lplatform_base -ljpeg
//     ./document_fuzz FOLDER_WITH_DOCUMENTS

#include "common/controls/document_view.h"
#include "platform/base/files.h"
#include "platform/ui/host/headless/headless.h"

#include <cstdlib>

using namespace common;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size)
{
    static base::TempFolder const folder;
    std::string const file = folder.Location() / "document.rtf";
    std::string_view const document(reinterpret_cast<const char*>(bytes), size);
    base::ReplaceFileQuickly(file, document);

    HeadlessHost::Install();
    TForm form(nullptr);
    form.SetBounds(0, 0, 120, 60);
    auto* const view = new TKVZDocumentView(&form);
    view->SetParent(&form);
    view->SetBounds(0, 0, 120, 60);
    view->FileName = file;
    view->ScrollSpeed = 400;
    form.Show();
    view->Execute();
    for (int width : {120, 7}) {
        view->SetBounds(0, 0, width, 60);
        Clock::Main().Advance(100);
        form.Compose();
    }

    TBitmap page(120, 60);
    TCanvas canvas(page);
    RFTParser text;
    if (text.Read(document, canvas) != RFTParser::prDone && text.Height() != 0)
        std::abort();
    text.Draw(canvas, text.Height() / 2);
    return 0;
}
