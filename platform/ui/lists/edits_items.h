#pragma once

#include "in_place_editor.h"

#include <concepts>

namespace ui {

// A control with items whose texts can be changed right where they stand.
template <class Item, std::derived_from<TCustomControl> Control>
class EditsItems : public Control {
public:
    using Control::Control;

    Closure<void(TComponent* sender, Item*, bool& allow)> OnEditStart;
    Closure<void(TComponent* sender, Item*, const std::string&, bool& allow)> OnEditing; // before each change
    Closure<void(TComponent* sender, Item*, std::string&)> OnEdited;
    Closure<void(TComponent* sender, Item*, const std::string&)> OnEditEnd; // with the text from before

    bool IsEditing() const { return editor_; }

protected:
    // For controls that fill their items only when they are needed.
    virtual Item* EditedItem() { return edited_; }
    virtual std::string EditedText(const Item& item) const = 0;
    virtual void SetEditedText(Item& item, const std::string& text) = 0;
    // Where the text stands that is being typed.
    virtual TRect EditorPlace(Item& item, const std::string& text) = 0;

    bool IsEdited(const Item& item) const { return editor_ && edited_ == &item; }

    void BeginEditing(Item& item, bool many_lines)
    {
        edited_ = &item;
        editor_ = new InPlaceEditor(this, EditedText(item), many_lines);
        editor_->Font = *this->Font;
        editor_->OnEditing = [this](
                                 const std::string& text, bool& allow) { OnEditing(this, EditedItem(), text, allow); };
        editor_->OnChange = [this](TComponent*) { PlaceEditor(); };
        editor_->OnEnd = {this, &EditsItems::EndEditing};
        PlaceEditor();
        editor_->SelectAll();
        editor_->SetFocus();
        this->Invalidate();
    }

    // The text belongs to another item from now on.
    void GoOnEditing(Item& item)
    {
        if (editor_)
            edited_ = &item;
    }

    void PlaceEditor()
    {
        if (Item* const item = EditedItem(); item && editor_)
            editor_->PlaceOver(EditorPlace(*item, editor_->Text()));
    }

    void EndEditing(bool keep)
    {
        Ref<InPlaceEditor> const editor = std::exchange(editor_, nullptr);
        if (!editor)
            return;
        std::string text = editor->Text();
        delete editor;
        this->Invalidate();
        Ref<Item> const item = EditedItem();
        if (!item)
            return;
        std::string const before = EditedText(*item);
        if (keep && text != before) {
            OnEdited(this, item, text);
            if (item)
                SetEditedText(*item, text);
        }
        OnEditEnd(this, item, before);
    }

private:
    Ref<InPlaceEditor> editor_;
    Ref<Item> edited_;
};

}
