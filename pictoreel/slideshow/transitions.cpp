/*
 * Checks and prints the transitions that the image part offers, asking it anew on each call.
 */
#include "transitions.h"

#include "part.h"

#include "platform/media/images.h"

#include <algorithm>
#include <iomanip>
#include <iostream>

namespace slideshow {
namespace {

std::vector<TransitionInfo> Transitions()
{
    return CreatePart<ImageCompose3>()->Transitions();
}

}

bool IsTransition(int32_t id)
{
    return id == 0 || std::ranges::count(Transitions(), id, &TransitionInfo::id) > 0;
}

void ListTransitions()
{
    std::string category;
    for (auto& transition : Transitions()) {
        // Prints a heading whenever the category differs from the one before, so a category that
        // comes in two places gets two headings.
        if (transition.category != category)
            std::cout << transition.category << "\n";
        category = transition.category;
        std::cout << std::setw(6) << transition.id << "  " << transition.name << "\n";
    }
}

}
