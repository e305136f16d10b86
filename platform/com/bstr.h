/*
 * Declares the BSTR functions and an owner that frees its text when destroyed. Text enters by copy
 * or through Adopt and Out, and leaves through Detach.
 */
#pragma once
// BSTR, the text that crosses interfaces: UTF-16 with its length in front. Null means the empty text.

#include <string>
#include <string_view>
#include <utility>

using BSTR = char16_t*;

BSTR SysAllocString(std::u16string_view text);
void SysFreeString(BSTR text);
size_t SysStringLen(const char16_t* text);

namespace com {

inline std::u16string_view View(const char16_t* text)
{
    // The pointer must be null or come from SysAllocString, since the length is read from in front
    // of it.
    return {text, SysStringLen(text)};
}
std::string ToUtf8(const char16_t* text);
// For out values: the caller frees it.
[[nodiscard]] BSTR NewBstr(std::string_view utf8);

// Owns a BSTR.
class Bstr {
public:
    Bstr() = default;
    explicit Bstr(std::u16string_view text) : text_(SysAllocString(text)) { }
    explicit Bstr(std::string_view utf8) : text_(NewBstr(utf8)) { }
    Bstr(const Bstr& other) : text_(other.text_ ? SysAllocString(View(other.text_)) : nullptr) { }
    Bstr(Bstr&& other) noexcept : text_(std::exchange(other.text_, nullptr)) { }
    ~Bstr() { SysFreeString(text_); }
    // Taken by value, so one operator serves copy and move; the old text is freed with the
    // parameter.
    Bstr& operator=(Bstr other) noexcept
    {
        std::swap(text_, other.text_);
        return *this;
    }

    static Bstr Adopt(BSTR text)
    {
        // Takes over the text without copying it; nobody else may free it afterwards.
        Bstr adopted;
        adopted.text_ = text;
        return adopted;
    }

    BSTR Get() const { return text_; }
    BSTR* Out()
    {
        // Frees the old text first, as the callee overwrites the pointer.
        SysFreeString(std::exchange(text_, nullptr));
        return &text_;
    }
    [[nodiscard]] BSTR Detach() { return std::exchange(text_, nullptr); }
    std::string ToUtf8() const { return com::ToUtf8(text_); }
    // Null equals an allocated empty text.
    bool operator==(const Bstr& other) const { return View(text_) == View(other.text_); }

private:
    BSTR text_ = nullptr;
};

}
