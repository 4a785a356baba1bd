#pragma once

#include <functional>
#include <string>

/// The player pays somebody in the middle of a battle: a trader, a hired gun, a harbour. What he has paid rises over
/// his ship, and `change` is what he gets for it. With too little he is told so, gets nothing and keeps his money: then
/// this is false. A battle that he leaves without an outcome has cost him nothing.
bool payInBattle(int price, const std::function<void()>& change);

/// "¥5,625", in red when the player has less.
std::string priceTag(int price);
