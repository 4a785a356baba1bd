#include <algorithm>

#include "engine/math/random.h"
#include "outlaws/outlaws_content_generator.h"

using Outlaws::MapNode, OutlawsContentGenerator::Map;

/// The sizes of the layers of nodes. From the start to the boss lies one layer after the other, and every way leads
/// through one node of each.
static std::vector<int> drawLayers(OutlawsGameMode mode) {
    using Outlaws::Sector;
    struct MapSize {
        int nodesBeforeBoss, mostAbreast;
    };
    const MapSize size = mode == OutlawsGameMode::Tutorial  ? MapSize{Sector::MAP_SIZE_TUTORIAL, 1}
                         : mode == OutlawsGameMode::Hard    ? MapSize{Sector::MAP_SIZE_HARD, 2}
                         : mode == OutlawsGameMode::OneShot ? MapSize{Sector::MAP_SIZE_ONESHOT, 3}
                                                            : MapSize{Sector::MAP_SIZE_NORMAL, 2};
    std::vector<int> layers{1};
    for (int left = size.nodesBeforeBoss - 1; left > 0; left -= layers.back())
        layers.push_back(Random::whole(1, std::min(size.mostAbreast + 1, left)));
    layers.push_back(1);
    return layers;
}

/// The map is widest in the middle: the corners of the screen belong to what the player reads. Nodes of one layer lie
/// side by side, each somewhere in a lane of its own.
static Map placeNodes(const std::vector<int>& layers) {
    constexpr float layerSeparation = 20, mostAhead = 5, widest = 18, widening = 6;
    const float start = -layerSeparation * float(layers.size() - 1) / 2;
    Map map;
    for (size_t layer = 0; layer < layers.size(); ++layer) {
        const size_t fromEnd = std::min(layer, layers.size() - 1 - layer);
        const float mostAside = std::min(widest, widening * float(fromEnd + 1)),
                    lane = 2 * mostAside / float(layers[layer]);
        for (int i = 0; i < layers[layer]; ++i) {
            const float ahead = start + layerSeparation * float(layer) + Random::real(-mostAhead, mostAhead);
            map.push_back({.nodeName = std::to_string(layer) + "-" + std::to_string(i),
                           .nodePos = Vector3(ahead, 0, lane * (float(i) + Random::real(0, 1)) - mostAside)});
        }
    }
    return map;
}

/// Moves the nodes until none of them covers another.
static void pushApart(Map& map) {
    constexpr float nearest = 12, slack = 0.01f;
    constexpr int mostRounds = 500;
    bool isCrowded = true;
    for (int round = 0; isCrowded && round < mostRounds; ++round) {
        isCrowded = false;
        for (MapNode& node : map)
            for (MapNode* other = map.data(); other != &node; ++other) {
                const Vector3 way = Vector3(node.nodePos) - Vector3(other->nodePos);
                const float away = length(way);
                if (away >= nearest) continue;
                isCrowded = true;
                const Vector3 direction = away > slack ? way / away : Vector3(0, 0, 1);
                const Vector3 push = direction * ((nearest - away) / 2 + slack);
                node.nodePos = Vector3(node.nodePos) + push;
                other->nodePos = Vector3(other->nodePos) - push;
            }
    }
}

/// Some walks from the start to the boss, each by nodes that chance has picked.
static void linkByWalks(Map& map, const std::vector<int>& layers) {
    constexpr int walks = 3;
    for (int walk = 0; walk < walks; ++walk) {
        MapNode* here = &map.front();
        MapNode* layer = here;
        for (size_t i = 1; i < layers.size(); ++i) {
            layer += layers[i - 1];
            MapNode* next = layer + Random::whole(0, layers[i]);
            here->forwardNeighbors[next->nodeName] = next->nodePos;
            next->backwardNeighbors[here->nodeName] = here->nodePos;
            here = next;
        }
    }
}

static Map drawMap(const std::vector<int>& layers) {
    Map map = placeNodes(layers);
    pushApart(map);
    linkByWalks(map, layers);
    std::erase_if(map,
                  [](const MapNode& node) { return node.forwardNeighbors.empty() && node.backwardNeighbors.empty(); });
    return map;
}

static float distanceToWay(Vector3 point, Vector3 from, Vector3 to) {
    const Vector3 way = to - from;
    const float part = std::clamp(dot(point - from, way) / dot(way, way), 0.f, 1.f);
    return distance(point, from + way * part);
}

/// A way that passes under a node would seem to lead there.
static bool isReadable(const Map& map) {
    constexpr float clearance = 6;
    for (const MapNode& from : map)
        for (auto& [name, to] : from.forwardNeighbors)
            for (const MapNode& node : map)
                if (&node != &from && node.nodeName != name &&
                    distanceToWay(node.nodePos, from.nodePos, to) < clearance)
                    return false;
    return true;
}

Map OutlawsContentGenerator::generateMap(OutlawsGameMode mode) {
    constexpr int mostDraws = 100;
    const std::vector<int> layers = drawLayers(mode);
    Map map = drawMap(layers);
    for (int draws = 1; !isReadable(map) && draws < mostDraws; ++draws) map = drawMap(layers);
    return map;
}
