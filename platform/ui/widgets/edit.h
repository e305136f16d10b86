#pragma once

#include "platform/ui/control/form.h"
#include "platform/ui/widgets/edited_text.h"
#include "platform/ui/widgets/text_lines.h"

namespace ui {

// What people type into, of one line or many. To stand inside another control it needs neither border nor background:
// BorderStyle = bsNone, Color = clNone.
class TCustomEdit : public TCustomControl {
public:
    // Lines end in "\n". A program's text can't be undone.
    std::string Text() const;
    virtual void SetText(std::string_view text);

    Property<TBorderStyle> BorderStyle{this, bsSingle, &TCustomEdit::LayOut};
    Property<char> PasswordChar{this, '\0', &TCustomEdit::LayOut}; // shown for each letter
    Property<bool> HideSelection{this, true}; // while the focus is elsewhere
    int MaxLength = 0; // in letters; 0 or less is no limit
    bool ReadOnly = false;
    bool AutoSelect = false; // all of it when the focus comes, unless by a click into the text

    // Places and lengths count letters.
    int SelStart() const { return text_.Begin(); }
    int SelLength() const { return text_.End() - text_.Begin(); }
    std::string SelText() const;
    void SetSelStart(int place) { Select(place, 0); }
    void SetSelLength(int length) { Select(SelStart(), length); }
    void SetSelText(std::string_view text);
    void Select(int start, int length); // the caret goes behind it
    void SelectAll();

    virtual void CutToClipboard();
    void CopyToClipboard();
    virtual void PasteFromClipboard();
    bool CanUndo() const { return text_.CanUndo(); }
    void Undo();
    void Redo();
    void ClearUndo() { text_.ClearUndo(); }

    TNotifyEvent OnChange; // of the text, by whomever

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyPress(std::string& letter) override;
    void ComposeText(std::string_view text) override;
    TRect TextCursor() const override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { dragging_.SetEnabled(false); }
    void DoEnter() override;
    void DoExit() override;

protected:
    TCustomEdit(TComponent* owner, bool many_lines);

    // What the user does to the text ends here: letters take the place of others.
    virtual void Replace(int begin, int end, std::u32string letters);
    // Asked before each change; the text stays when the answer is false.
    virtual bool AcceptsText(const std::string&) { return true; }
    // The border, or what a frame leaves, and the colours of letters.
    virtual TRect Inside() const { return BorderStyle == bsNone ? ClientRect() : ClientRect().Inset(1); }
    virtual TColor TextColor() const { return Enabled() ? Font->color : clGrayText; }
    virtual TSelectionColors SelectionColors() const { return Form() ? *Form()->SelectionColors : TSelectionColors(); }
    virtual int WrapWidth() const { return kNoWrap; }
    // How much of the room that a short text leaves lies before it.
    virtual int RoomBefore(int) const { return 0; }
    // What the text is shown in, and how far it is moved in there.
    virtual TRect TextArea() const;
    virtual void Scrolled() { }
    void ScrollTo(TPoint scroll);
    virtual void ShowCaret(); // scrolls to it and lights it
    TPoint Scroll() const { return scroll_; }
    TSize ContentSize() const { return content_; }
    int LineHeight() const { return canvas_.TextHeight(""); }
    const std::vector<TextLine>& ShownLines() const { return lines_; }

    EditedText& Edited() { return text_; }
    virtual void TextChanged();
    std::u32string Cleaned(std::string_view text) const;
    void MoveCaret(int place, bool extend);
    void LayOut();

    void Paint() override;
    void Resize() override;
    void FontChanged() override;

private:
    using Command = void (TCustomEdit::*)();
    struct Stroke;
    static const Stroke kStrokes[];
    static Command CommandFor(TKey key, TShiftState shift);
    std::optional<int> PlaceFor(TKey key, bool far) const;
    TKey AlongText(TKey key) const;
    int Aim() const;

    void DeleteBefore() { Delete(text_.Caret() - 1); }
    void DeleteAfter() { Delete(text_.Caret() + 1); }
    void DeleteWordBefore() { Delete(text_.PreviousWord(text_.Caret())); }
    void DeleteWordAfter() { Delete(text_.NextWord(text_.Caret())); }
    void Delete(int place);
    void Type(std::string_view text);
    void KeepComposed();

    int ShownCaret() const { return text_.Caret() + static_cast<int>(composed_.size()); }
    TRect CaretRect() const;
    int LastPlaceIn(int line) const;
    int PlaceInLine(int line, int x) const;
    int PlaceAt(TPoint point) const;
    void ForgetLines();
    void Blink(TComponent*);
    void DragOn(TComponent*);
    void PaintLine(const TextLine& line, int y);

    bool const many_lines_;
    EditedText text_;
    std::u32string composed_; // by an input method, shown at the caret
    std::u32string shown_; // the text with what is composed, or in password letters
    std::vector<TextLine> lines_;
    int wrapped_at_ = kNoWrap;
    TSize content_; // of all lines
    TPoint scroll_;
    int aim_ = -1;
    bool caret_lit_ = false;
    TTimer blinking_{nullptr};
    TTimer dragging_{nullptr}; // while a selection is drawn out with the pointer
    TPoint pointer_;
};

// One line of text.
class TEdit : public TCustomEdit {
public:
    explicit TEdit(TComponent* owner) : TCustomEdit(owner, false) { AutoSelect = true; }
};

}
