#include "language.h"

#include "platform/base/files.h"

namespace ui {

bool TsiLangDispatcher::SetFileName(const std::string& path)
{
    auto const file = base::ReadFile(path);
    file_name_ = path;
    texts_ = TIniFile::Parse(file.value_or(""));
    OnChange();
    return file.has_value();
}

void TsiLangDispatcher::SetActiveLanguage(int number)
{
    if (number < 1 || number > static_cast<int>(LanguageNames.size()))
        number = 1;
    if (std::exchange(active_language_, number) != number)
        OnChange();
}

std::string TsiLangDispatcher::Text(std::string_view key) const
{
    return texts_.Read(std::to_string(active_language_), key);
}

void TsiLang::SetLangDispatcher(TsiLangDispatcher* dispatcher)
{
    if (dispatcher_)
        dispatcher_->OnChange.Remove({this, &TsiLang::Apply});
    dispatcher_ = dispatcher;
    if (dispatcher_)
        dispatcher_->OnChange.Add({this, &TsiLang::Apply});
    Apply();
}

std::string TsiLang::GetTextOrDefault(std::string_view key) const
{
    return dispatcher_ ? dispatcher_->Text(key) : "";
}

void TsiLang::Loaded()
{
    captions_.clear();
    auto const add = [&](TComponent* component, const std::string& path) {
        if (auto* const control = dynamic_cast<TControl*>(component))
            captions_.push_back({control, path + ".Caption", control->Caption, control->Caption});
    };
    add(Owner(), Owner()->Name);
    for (TComponent* component : Owner()->Components())
        if (!component->Name.empty())
            add(component, Owner()->Name + '.' + component->Name);
    Apply();
}

void TsiLang::Apply()
{
    for (Caption& caption : captions_) {
        if (!caption.control || caption.control->Caption != caption.shown)
            continue;
        std::string const text = GetTextOrDefault(caption.key);
        caption.shown = text.empty() ? caption.own : text;
        caption.control->Caption = caption.shown;
    }
}

}
