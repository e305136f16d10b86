#include "rich_edit.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/ui/control/application.h"

#include <filesystem>

namespace pictoreel {
namespace {

// Links come from texts that others wrote: they may lead to pages and documents, and start nothing.
bool MayOpen(const std::string& target)
{
    for (std::string_view scheme : {"http://", "https://", "mailto:"})
        if (base::EqualIgnoringCase(std::string_view(target).substr(0, scheme.size()), scheme))
            return true;
    std::error_code error;
    return std::filesystem::is_regular_file(target, error);
}

}

class TKVZRichEdit::Parser {
public:
    Parser(const TKVZRichEdit& edit) : edit_(edit), rest_(*edit.Text)
    {
        for (int look = 0; look < kLooks; look++)
            fonts_[look] = edit.FontOf(static_cast<Look>(look));
    }

    Content Parse()
    {
        while (!rest_.empty()) {
            if (rest_.front() == '<' && TakeTag())
                continue;
            size_t const length = base::NextLetter(rest_, 0);
            Put(rest_.substr(0, length));
            rest_.remove_prefix(length);
        }
        return std::move(content_);
    }

private:
    bool Take(std::string_view tag)
    {
        if (!rest_.starts_with(tag))
            return false;
        rest_.remove_prefix(tag.size());
        return true;
    }
    // Up to the end of the tag; nothing when it has none.
    std::string_view TakeValue()
    {
        size_t const end = rest_.find('>');
        std::string_view const value = rest_.substr(0, end == rest_.npos ? 0 : end);
        rest_.remove_prefix(end == rest_.npos ? 0 : end + 1);
        return value;
    }

    bool TakeTag()
    {
        constexpr std::string_view kPrefixes[] = {"", "ln", "la"};
        for (int look = 0; look < kLooks; look++) {
            TFont& font = fonts_[look];
            std::string const prefix(kPrefixes[look]);
            for (auto [letter, style] : {std::pair("u>", fsUnderline), std::pair("s>", fsStrikeOut)})
                for (bool on : {true, false})
                    if (Take((on ? "<" : "<~") + prefix + letter)) {
                        font.style.Put(style, on);
                        return true;
                    }
            if (Take("<" + prefix + "sk>")) {
                font = edit_.FontOf(static_cast<Look>(look));
                return true;
            }
            if (Take("<" + prefix + "c=")) {
                font.color = base::ReadInt(TakeValue()) & 0xFFFFFF;
                return true;
            }
        }
        if (link_ == kNoLink && Take("<l=")) {
            link_ = static_cast<int>(content_.links.size());
            content_.links.push_back({std::string(TakeValue()), ""});
            return true;
        }
        if (link_ != kNoLink && Take("<~l>")) {
            link_ = kNoLink;
            return true;
        }
        return false;
    }

    void Put(std::string_view letter)
    {
        const TFont& font = fonts_[link_ == kNoLink ? kNormal : link_ == edit_.hot_ ? kHotLink : kLink];
        auto& runs = content_.runs;
        if (runs.empty() || letter == " " || runs.back().text == " " || runs.back().link != link_ ||
            !(runs.back().font == font))
            runs.push_back({"", font, link_, {}});
        runs.back().text += letter;
        if (link_ != kNoLink)
            content_.links[link_].text += letter;
    }

    const TKVZRichEdit& edit_;
    std::string_view rest_;
    TFont fonts_[kLooks];
    int link_ = kNoLink;
    Content content_;
};

TKVZRichEdit::TKVZRichEdit(TComponent* owner) : TspGraphicSkinControl(owner)
{
    SetSkinDataName("label");
    Font = TFont{"Arial", 14, {}, clBlack};
}

TFont TKVZRichEdit::FontOf(Look look) const
{
    const TspSkinData* const skin = SkinData();
    auto* const label = skin ? skin->Find<TspDataSkinLabelControl>(SkinDataName()) : nullptr;
    TFontStyles const bold_italic{fsBold, fsItalic};
    TFont font = label ? TFont(label->Font) : *Font;
    font.style = font.style - bold_italic;
    if (look == kNormal)
        return font;

    TFont link = font.With(look == kLink ? clBlue : clRed);
    auto const use = [&](const auto* record) {
        // Links that look like the text around them would not be found.
        if (!record || (record->Font.Color == font.color && *record->Font.Style - bold_italic == font.style))
            return;
        link.style = *record->Font.Style - bold_italic;
        link.color = look == kLink ? record->Font.Color : record->ActiveFontColor;
    };
    if (skin) {
        use(skin->Find<TspDataSkinLabelControl>(*SkinDataNameLink));
        use(skin->Find<TspDataSkinButtonControl>(*SkinDataNameLink));
    }
    return link;
}

// Layout.

TKVZRichEdit::Content TKVZRichEdit::LayOut() const
{
    Content content = Parser(*this).Parse();
    TBitmap nothing;
    TCanvas canvas(nothing);
    canvas.Font = FontOf(kNormal);
    auto& runs = content.runs;
    for (Run& run : runs)
        run.place = {0, 0, canvas.TextWidth(run.text), canvas.TextHeight("")};

    // A word is all runs up to a blank, which belongs to it. The last of several words has room for one too.
    bool const many_words = std::ranges::find(runs, " ", &Run::text) != runs.end();
    int const blank = many_words ? canvas.TextWidth(" ") : 0;
    size_t line = 0, word = 0;
    int line_width = 0, word_width = 0, top = 0;
    for (size_t i = 0; i < runs.size(); i++) {
        word_width += runs[i].place.Width();
        if (runs[i].text != " " && i + 1 < runs.size())
            continue;
        int const needed = word_width + (runs[i].text == " " ? 0 : blank);
        if (line < word && line_width + needed >= Width() - 2) {
            PlaceLine({&runs[line], word - line}, top, blank);
            top += runs[line].place.Height();
            line = word;
            line_width = 0;
        }
        line_width += word_width;
        word_width = 0;
        word = i + 1;
    }
    if (line < runs.size())
        PlaceLine({&runs[line], runs.size() - line}, top, blank);
    return content;
}

void TKVZRichEdit::PlaceLine(std::span<Run> line, int top, int blank) const
{
    int room = Width(), blanks = 0;
    for (const Run& run : line) {
        room -= run.place.Width();
        blanks += run.text == " ";
    }
    if (line.back().text == " ") {
        line.back().text.clear(); // would underline nothing
    } else if (blank > 0) {
        room -= blank;
        blanks++;
    }
    int x = AlignText == altRight ? room : AlignText == altCenter ? room / 2 : 0;
    int const wider = AlignText == altWidth && blanks > 0 ? room / blanks : 0;
    for (Run& run : line) {
        int const width = run.place.Width() + (run.text == " " ? wider : 0);
        run.place = {x, top, x + width, top + run.place.Height()};
        x += width;
    }
}

int TKVZRichEdit::HitTest(TPoint place) const
{
    for (const Run& run : LayOut().runs)
        if (run.place.Has(place))
            return run.link;
    return kNoLink;
}

void TKVZRichEdit::Paint()
{
    if (!Transparent && GetSkinData())
        CreateControlSkinImage(canvas_);
    for (const Run& run : LayOut().runs) {
        canvas_.Font = run.font;
        canvas_.TextOut(run.place.left, run.place.top, run.text);
    }
}

// Links.

void TKVZRichEdit::TextChanged()
{
    hot_ = kNoLink;
    pressed_ = kNotPressed;
    Invalidate();
}

void TKVZRichEdit::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft)
        pressed_ = HitTest({x, y});
    TspGraphicSkinControl::MouseDown(button, shift, x, y);
}

void TKVZRichEdit::MouseMove(TShiftState shift, int x, int y)
{
    int const link = HitTest({x, y});
    if (pressed_ == kNotPressed && link != hot_) {
        int const left = std::exchange(hot_, link);
        Cursor = link == kNoLink ? crDefault : crHandPoint;
        Invalidate();
        auto const links = LayOut().links;
        if (left != kNoLink)
            OnLinkLeave(this, links[left].target, links[left].text);
        if (link != kNoLink)
            OnLinkEnter(this, links[link].target, links[link].text);
    }
    TspGraphicSkinControl::MouseMove(shift, x, y);
}

void TKVZRichEdit::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    int const link = HitTest({x, y});
    if (button == mbLeft && std::exchange(pressed_, kNotPressed) == link && link != kNoLink) {
        auto const [target, text] = LayOut().links[link];
        bool open = true;
        OnLinkClick(this, target, text, open);
        if (open && MayOpen(target))
            Application().GetHost().Open(target);
    }
    TspGraphicSkinControl::MouseUp(button, shift, x, y);
}

void TKVZRichEdit::MouseLeave()
{
    hot_ = kNoLink;
    Cursor = crDefault;
    Invalidate();
    TspGraphicSkinControl::MouseLeave();
}

}
