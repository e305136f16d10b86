/*
 * Gives the orders for wipes that work in tiles, columns or cells. Most functions ask Tile where a
 * place lies in the grid and build a number from the tile's position, the place within it, or
 * both; lower numbers show the new picture earlier. A number that is constant over a tile shows it
 * at once, and one that grows within it wipes it.
 */
#include "recipe.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

// The screen in square tiles, with a whole number of them along each side.
struct Tile {
    Tile(double x, double y, double shape, int32_t rows) : rows(rows)
    {
        // Nine rows at a shape of 16:9 give 16 columns. A very narrow screen still gets one.
        columns = std::max(static_cast<int32_t>(std::lround(rows * shape)), 1);
        // At x = 1 the product is one column too many; held back, the place is the last tile's far
        // edge, with across at 1.
        column = std::min(static_cast<int32_t>(x * columns), columns - 1);
        row = std::min(static_cast<int32_t>(y * rows), rows - 1);
        across = x * columns - column;
        down = y * rows - row;
    }
    int32_t rows;
    int32_t columns;
    int32_t column;
    int32_t row;
    // The place within the tile, from 0 to 1.
    double across;
    double down;
};

double UprightBlinds(double x, double y, double shape)
{
    return Tile(x, y, shape, 9).across;
}

double LevelBlinds(double x, double y, double shape)
{
    return Tile(x, y, shape, 9).down;
}

// Blinds that turn one after the other.
double Slats(double x, double y, double shape)
{
    Tile const tile(x, y, shape, 12);
    // A slat needs five columns' worth of the order, so the next one starts when it is a fifth
    // open.
    return tile.column + tile.across * 5;
}

double Chessboard(double x, double y, double shape)
{
    Tile const tile(x, y, shape, 6);
    // Tiles of one colour run from 0 to 1 and the others from 1 to 2, so the second half starts
    // when the first is done.
    return (tile.column + tile.row) % 2 + tile.across;
}

double AnyTile(double x, double y, double shape)
{
    Tile const tile(x, y, shape, 8);
    return Noise(tile.column, tile.row);
}

double SlantedTiles(double x, double y, double shape)
{
    Tile const tile(x, y, shape, 8);
    // The chance stays below 1, so it mixes the tiles of a diagonal but lets none overtake the
    // diagonal before.
    return tile.column + tile.row + 0.9 * Noise(tile.column, tile.row);
}

// Along the outermost ring first, clockwise, then along the next one.
double Snail(double x, double y, double shape)
{
    Tile const tile(x, y, shape, 7);
    // The distance to the nearest edge, counted in tiles: 0 is the outermost ring.
    int32_t const ring = std::min({tile.column, tile.row, tile.columns - 1 - tile.column, tile.rows - 1 - tile.row});
    int32_t const width = tile.columns - 2 * ring, height = tile.rows - 2 * ring;
    int32_t const column = tile.column - ring, row = tile.row - ring;
    int32_t step = 0;
    double way = 0;
    if (row == 0) {
        step = column;
        way = tile.across;
    } else if (column == width - 1) {
        step = width - 1 + row;
        way = tile.down;
    } else if (row == height - 1) {
        // Along the lower and the left side the path runs backwards, so the column or row is
        // subtracted and the place within the tile is turned round.
        step = width - 1 + height - 1 + width - 1 - column;
        way = 1 - tile.across;
    } else {
        step = 2 * (width - 1) + height - 1 + height - 1 - row;
        way = 1 - tile.down;
    }
    // The difference is the number of tiles in the rings outside this one. On 7 x 7 tiles the
    // second ring starts at 49 - 25 = 24.
    return tile.columns * tile.rows - width * height + step + way;
}

double Rain(double x, double y, double shape)
{
    auto const column = static_cast<int32_t>(x * shape * 40);
    // The fixed row gives a whole column one delay of up to 0.8, and y lets it fall from the top.
    return y + 0.8 * Noise(column, 3);
}

double Honeycomb(double x, double y, double shape)
{
    constexpr double kSize = 0.14;
    // Of the two grids of rectangles whose middles are the cells' middles, the nearer middle counts.
    double const high = kSize * std::sqrt(3.0);
    double const across = x * shape, down = y;
    double const columns[] = {std::round(across / kSize), std::floor(across / kSize) + 0.5};
    double const rows[] = {std::round(down / high), std::floor(down / high) + 0.5};
    auto const distance = [&](int i) { return std::hypot(across - columns[i] * kSize, down - rows[i] * high); };
    int const cell = distance(0) < distance(1) ? 0 : 1;
    // Doubling makes the halves whole: one grid gets even numbers and the other odd ones, so two
    // cells do not share a place in the noise.
    double const chance =
        Noise(static_cast<int32_t>(std::lround(columns[cell] * 2)), static_cast<int32_t>(std::lround(rows[cell] * 2)));
    // Each cell opens from its middle; its corners come about 0.29 later.
    return chance + distance(cell) / kSize * 0.5;
}

constexpr const char* kTiles = "Tiles";

const Recipe kRecipes[] = {
    {60, "Upright blinds", kTiles, Wipe{&UprightBlinds, 0.1}},
    {61, "Level blinds", kTiles, Wipe{&LevelBlinds, 0.1}},
    {62, "Slats", kTiles, Wipe{&Slats, 0.08}},
    {63, "Chessboard", kTiles, Wipe{&Chessboard, 0.05}},
    {64, "Scattered tiles", kTiles, Wipe{&AnyTile, 0.25}},
    {65, "Slanted tiles", kTiles, Wipe{&SlantedTiles, 0.2}},
    {66, "Snail", kTiles, Wipe{&Snail, 0.02}},
    {67, "Rain", kTiles, Wipe{&Rain, 0.08}},
    {68, "Honeycomb", kTiles, Wipe{&Honeycomb, 0.12}},
};

}

std::span<const Recipe> Tiles()
{
    return kRecipes;
}

}
