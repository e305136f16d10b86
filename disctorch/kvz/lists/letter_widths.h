#pragma once

#include "platform/base/text.h"
#include "platform/ui/draw/canvas.h"

#include <unordered_map>

namespace disctorch {

// Adds up the widths of letters, for looking through very many texts. Each letter is measured once.
class LetterWidths {
public:
    explicit LetterWidths(const ui::TCanvas& canvas) : canvas_(canvas) { }

    int Of(std::string_view text)
    {
        int width = 0;
        for (char16_t letter : base::ToUtf16(text)) {
            auto const [found, is_new] = widths_.try_emplace(letter);
            if (is_new)
                found->second = canvas_.TextWidth(base::ToUtf8({&letter, 1}));
            width += found->second;
        }
        return width;
    }

private:
    const ui::TCanvas& canvas_;
    std::unordered_map<char16_t, int> widths_;
};

}
