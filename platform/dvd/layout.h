#pragma once
// Reading and writing by one description: a function that names the fields of a table in their order, through an Input,
// fills them from a file, and through an Output writes them. Numbers are stored with their highest byte first.

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace dvd {

// Thrown when a file is damaged, or when a table does not fit into the format.
struct FormatError { };

inline void Require(bool fits)
{
    if (!fits)
        throw FormatError();
}

// How one table tells where another begins.
template <class Number, size_t Unit, size_t Alignment>
struct Pointer {
    using Type = Number;
    static constexpr size_t kUnit = Unit;
    static constexpr size_t kAlignment = Alignment;
};
using SectorPointer = Pointer<uint32_t, 2048, 2048>;
using BytePointer = Pointer<uint32_t, 1, 2>;
using ShortPointer = Pointer<uint16_t, 1, 2>;

class Input {
public:
    // The memory is what the tables may take in all: many pointers of a hostile file can lead to one long table.
    Input(std::string_view file, size_t& memory) : bytes_(file), end_(file.size()), memory_(memory) { }

    void operator()(auto&... fields) { (Take(fields), ...); }
    // What follows from the rest of the model is written, but not read.
    template <class Number>
    void Derived(Number)
    {
        Skip(sizeof(Number));
    }
    void Signature(std::string_view text) { Require(bytes_.substr(at_, text.size()) == text); }

    size_t Position() const { return at_; }
    void Seek(size_t position) { at_ = position; }
    void Skip(size_t bytes) { at_ += bytes; }

    // Room for a table that is there only sometimes.
    template <class T>
    void Make(std::optional<T>& table)
    {
        table.emplace();
    }
    template <class Number>
    void Count(auto& items)
    {
        Resize(items, Next<Number>());
    }
    // As many items as there are up to the table's end.
    void CountToEnd(auto& items, size_t item_size)
    {
        Require(at_ <= end_ && end_ <= bytes_.size());
        Resize(items, (end_ - at_) / item_size);
    }
    // The table that the fields describe tells its last byte at the position.
    template <class Number = uint32_t>
    void Measured(size_t position, auto fields)
    {
        size_t const outer = end_;
        end_ = size_t(NumberAt<Number>(position)) + 1;
        fields();
        end_ = outer;
    }
    // Another table, to which there is a pointer at the position. It ends where the next pointer leads, if there is
    // one.
    template <class Pointer>
    void Follow(size_t position, bool needed, auto fields, size_t next_position = 0)
    {
        size_t const offset = NumberAt<typename Pointer::Type>(position) * Pointer::kUnit;
        if (offset == 0)
            return Require(!needed);
        Require(offset <= bytes_.size());
        size_t const end = next_position ? NumberAt<typename Pointer::Type>(next_position) : end_;

        Input table(bytes_.substr(offset), memory_);
        table.end_ = end > offset ? end - offset : 0;
        fields(table);
    }

private:
    void Take(std::integral auto& field)
    {
        Require(at_ <= bytes_.size() && bytes_.size() - at_ >= sizeof(field));
        uint64_t value = 0;
        for (size_t i = 0; i < sizeof(field); i++)
            value = value << 8 | static_cast<uint8_t>(bytes_[at_++]);
        field = static_cast<std::remove_reference_t<decltype(field)>>(value);
    }
    template <class T, size_t N>
    void Take(std::array<T, N>& fields)
    {
        for (T& field : fields)
            Take(field);
    }
    template <class Number>
    Number Next()
    {
        Number number = 0;
        Take(number);
        return number;
    }
    template <class Number>
    Number NumberAt(size_t position)
    {
        size_t const here = std::exchange(at_, position);
        Number const number = Next<Number>();
        at_ = here;
        return number;
    }
    template <class T>
    void Resize(std::vector<T>& items, size_t count)
    {
        Require(count <= memory_ / sizeof(T));
        memory_ -= count * sizeof(T);
        items.resize(count);
    }

    std::string_view bytes_;
    size_t at_ = 0;
    size_t end_;
    size_t& memory_;
};

// Tables are added at the end of the file, in the order in which they are followed.
class Output {
public:
    explicit Output(std::string& file) : file_(file), start_(file.size()) { }

    void operator()(const auto&... fields) { (Put(fields), ...); }
    void Derived(std::integral auto number) { Put(number); }
    void Signature(std::string_view text)
    {
        for (char c : text)
            Put(c);
    }

    size_t Position() const { return at_; }
    void Seek(size_t position)
    {
        at_ = position;
        if (file_.size() < start_ + at_)
            file_.resize(start_ + at_);
    }
    void Skip(size_t bytes) { Seek(at_ + bytes); }

    void Make(const auto&) { }
    template <class Number>
    void Count(const auto& items)
    {
        Put(Fitting<Number>(items.size()));
    }
    void CountToEnd(const auto&, size_t) { }
    template <class Number = uint32_t>
    void Measured(size_t position, auto fields)
    {
        fields();
        PutAt(position, Fitting<Number>(file_.size() - start_ - 1));
    }
    template <class Pointer>
    void Follow(size_t position, bool present, auto fields, size_t = 0)
    {
        if (!present)
            return;
        Align(Pointer::kAlignment);
        PutAt(position, Fitting<typename Pointer::Type>((file_.size() - start_) / Pointer::kUnit));
        Output table(file_);
        fields(table);
    }

    void Align(size_t alignment) { file_.resize((file_.size() + alignment - 1) / alignment * alignment); }
    void PutAt(size_t position, std::integral auto number)
    {
        size_t const here = at_;
        Seek(position);
        Put(number);
        at_ = here;
    }
    template <class Number>
    static Number Fitting(size_t value)
    {
        Require(value <= std::numeric_limits<Number>::max());
        return static_cast<Number>(value);
    }

private:
    void Put(std::integral auto number)
    {
        size_t const place = start_ + at_;
        Skip(sizeof(number));
        for (size_t i = 0; i < sizeof(number); i++)
            file_[place + i] = static_cast<char>(static_cast<uint64_t>(number) >> 8 * (sizeof(number) - 1 - i));
    }
    template <class T, size_t N>
    void Put(const std::array<T, N>& fields)
    {
        for (const T& field : fields)
            Put(field);
    }

    std::string& file_;
    size_t start_;
    size_t at_ = 0;
};

}
