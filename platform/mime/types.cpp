#include "types.h"

#include <QLocale>
#include <QMimeDatabase>
#include <algorithm>
#include <cctype>

namespace mime {
namespace {

QByteArray ToBytes(std::string_view beginning)
{
    return {beginning.data(), static_cast<qsizetype>(beginning.size())};
}

// The list has it in the user's language, too.
std::string EnglishName(const QMimeType& type)
{
    QLocale const users;
    QLocale::setDefault(QLocale::c());
    QString const name = type.comment();
    QLocale::setDefault(users);
    return name.toStdString();
}

bool IsPicture(const QMimeType& type)
{
    return type.name().startsWith("image/");
}

bool IsMedia(const QMimeType& type)
{
    // Of the many types that begin with "application/", these hold films, pictures or sound.
    constexpr const char* kContainers[] = {"application/mxf", "application/ogg", "application/vnd.adobe.flash.movie",
        "application/vnd.ms-asf", "application/vnd.rn-realmedia", "application/x-iff", "application/x-matroska",
        "application/x-riff"};
    bool const has_time = type.name().startsWith("video/") || type.name().startsWith("audio/");
    return IsPicture(type) || (has_time && !EnglishName(type).ends_with("playlist")) ||
        std::ranges::count(kContainers, type.name()) > 0;
}

// As it is spoken: "an SVG image".
std::string WithArticle(const std::string& name)
{
    bool const is_spelt = name.size() > 1 && std::isupper(static_cast<unsigned char>(name[1]));
    std::string_view const vowels = is_spelt ? "AEFILMNORSX" : "AEIOU";
    return (vowels.find(name[0]) == vowels.npos ? "a " : "an ") + name;
}

}

std::optional<bool> IsMedia(const base::Path& path, std::string_view beginning)
{
    // Of the films and pictures in such containers the list knows few.
    constexpr size_t kBrand = 4;
    QMimeDatabase const types;
    QMimeType const content = types.mimeTypeForData(ToBytes(beginning));
    if (IsMedia(content) || (beginning.size() > kBrand && beginning.substr(kBrand).starts_with("ftyp")))
        return true;
    // "*.ts" is a film or a text.
    bool const is_text = content.inherits("text/plain");
    auto const names = types.mimeTypesForFileName(path.filename().c_str());
    auto const media = std::ranges::count_if(names, [](auto& type) { return IsMedia(type); });
    if (media > 0 && (media == names.size() || !is_text))
        return true;
    // Where Qt finds no list of the system's, no type is valid.
    bool const is_unknown = content.isDefault() || !content.isValid();
    return is_text || is_unknown ? std::nullopt : std::optional(false);
}

std::string KindOfPicture(const base::Path& path, std::string_view beginning)
{
    QMimeDatabase const types;
    QMimeType const content = types.mimeTypeForData(ToBytes(beginning));
    // An ending that stands for several goes by the content.
    QMimeType const named = types.mimeTypeForFileNameAndData(path.filename().c_str(), ToBytes(beginning));
    // The name may tell it more exactly, but not otherwise.
    const QMimeType& type = named.inherits(content.name()) ? named : content;
    return IsPicture(type) ? WithArticle(EnglishName(type)) : "";
}

}
