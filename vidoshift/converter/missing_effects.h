#pragma once

#include <string>
#include <string_view>

namespace vidoshift::UniversalConverter {

// The effects that a document asks for and nobody can draw, each once, parted by spaces. Pictures come without them.
std::string MissingEffects(std::string_view document);

}
