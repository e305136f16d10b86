#include "platform/base/numbers.h"
#include "tree.h"

#include <algorithm>
#include <span>

namespace xml {
namespace {

struct Step {
    std::string_view name; // "*" is any
    int position = 0; // among the siblings that fit, from 1; 0 is any
    bool anywhere = false; // anywhere below the step before, not only its child
    // Where the last one that was counted stood, so that the next need not count from the start.
    mutable const TreeNode* counted = nullptr;
    mutable int count = 0;
};

// "Item[2]"
std::optional<Step> ReadStep(std::string_view text)
{
    Step step;
    size_t const bracket = text.find('[');
    step.name = text.substr(0, bracket);
    if (step.name != "*" && !IsName(step.name))
        return std::nullopt;
    if (bracket == text.npos)
        return step;
    if (!text.ends_with(']'))
        return std::nullopt;
    step.position = base::ParseInt(text.substr(bracket + 1, text.size() - bracket - 2)).value_or(0);
    return step.position > 0 ? std::optional(step) : std::nullopt;
}

// No steps when the path cannot be read.
std::vector<Step> ReadSteps(std::string_view path)
{
    std::vector<Step> steps;
    while (!path.empty()) {
        size_t const slashes = std::min(path.find_first_not_of('/'), path.size());
        path.remove_prefix(slashes);
        size_t const end = std::min(path.find('/'), path.size());
        auto step = ReadStep(path.substr(0, end));
        if (!step || slashes > 2)
            return {};
        step->anywhere = slashes == 2;
        steps.push_back(*step);
        path.remove_prefix(end);
    }
    return steps;
}

bool Fits(const TreeNode& node, const Step& step)
{
    auto const named = [&](const TreeNode& other) {
        return other.type == NodeType::Element && (step.name == "*" || other.name == step.name);
    };
    if (!named(node))
        return false;
    if (step.position == 0)
        return true;
    int position = 1;
    for (auto* before = node.previous; before; before = before->previous) {
        if (before == step.counted) {
            position += step.count;
            break;
        }
        position += named(*before);
    }
    step.counted = &node;
    step.count = position;
    return position == step.position;
}

// Whether the steps lead from one node down to the other; looking up from below finds each node once, in order.
bool LeadsTo(const TreeNode* node, const TreeNode* from, std::span<const Step> steps)
{
    if (steps.empty())
        return node == from;
    if (!node || node == from || !Fits(*node, steps.back()))
        return false;
    auto const before = steps.first(steps.size() - 1);
    const TreeNode* above = node->parent;
    if (steps.back().anywhere) {
        while (above && above != from && !LeadsTo(above, from, before))
            above = above->parent;
    }
    return LeadsTo(above, from, before);
}

}

std::vector<Node> Find(TreeNode* from, std::string_view path, size_t limit)
{
    TreeNode* start = from;
    if (path.starts_with('/')) {
        while (start->parent)
            start = start->parent;
        // The top of a tree without a document is found as if it stood in one.
        from = start->type == NodeType::Document ? start : nullptr;
    } else if (path.starts_with("./")) {
        path.remove_prefix(1);
    }

    std::vector<Step> const steps = ReadSteps(path);
    if (steps.empty())
        return {};
    size_t const deepest = std::ranges::any_of(steps, &Step::anywhere) ? SIZE_MAX : steps.size();
    size_t depth = from ? 0 : 1;
    std::vector<Node> found;
    auto const enter = [&](TreeNode* node) {
        if (found.size() < limit && node != from && LeadsTo(node, from, steps))
            found.emplace_back(node);
        return depth++ < deepest && found.size() < limit;
    };
    Walk(start, enter, [&](TreeNode*) { depth--; });
    return found;
}

}
