#pragma once

#include "engine/Engine.h"

#include <filesystem>

// How boards are stored: a tree that mirrors the objects of the board, with the parts that make or change them. The
// classes of those parts are in PegboardRecords.h.
struct PegboardParser {
    NESTED_ENUM(ComponentType, RegularPeg = 0, BezierMeshGenerator = 1, SlimeOnlyPeg = 2, Bomb = 3,
                IndestructiblePeg = 4, BouncerPeg = 5, EffectPeg = 6, InvisibleOnAwake = 7, FlickeringPeg = 8,
                LinearPegMovement = 9, MirroredPeg = 10, OffsetPositionOnStart = 11, PegMoveAndReturn = 12,
                PegBlock = 13, RandomPegField = 14, PegTeleport = 15, RotatingPegCircle = 16, FireworkMovement = 17,
                FlickeringPegLoopCreator = 18, PegSquareMovement = 19, ScenarioNavigationBonusChest = 20,
                PegSplineFollow = 21, PegboardBlackHole = 22, RandomObscuredPegGrid = 23, Bouncer = 24,
                BouncerMines = 25, DragonPegLayoutSimulator = 26, PegLayoutAlternator = 27, PegLayoutHolder = 28,
                DisappearForNavigation = 29, BoidsPegLayout = 30)
    // What records say of themselves; some kinds say nothing.
    static const OrderedMap<ComponentType, std::string> componentTypesMap;

    struct TransformData;

    // Makes a node's object, or adds something to it.
    class Component : public Described {
        FIELDS(Component, Described, componentType, enabled)

    public:
        std::optional<std::string> componentType;
        bool enabled = true;

        // Under or on the parent. Returns what it made or changed.
        virtual Ref<Object> CreateInstance(const TransformData& node, Ref<Object> parent);
        static Ref<Object> CreateEmptyTransform(const TransformData& node); // when there is no template
        bool IsOfType(ComponentType type) const;
    };

    struct TransformData {
        RECORD(name, posX, posY, scaleX, scaleY, child, components, prefab, enabled)
        std::string name;
        float posX = 0, posY = 0; // in the world
        float scaleX = 1, scaleY = 1;
        std::vector<TransformData> child;
        std::vector<std::shared_ptr<Component>> components;
        std::shared_ptr<Component> prefab; // makes the object; none for an empty one
        bool enabled = true;
    };

    struct PegboardData {
        RECORD(name, posX, posY, transforms)
        std::string name;
        float posX = 0, posY = 0;
        std::vector<TransformData> transforms; // the board's root itself
    };

    // For those who make boards: what stands below the root, as a file.
    static PegboardData Export(Ref<Object> root);
    static void ParsePegboard(Ref<Object> root, const std::filesystem::path& folder);

    // Node records
    class RegularPegData;
    class LongPegData;
    class SlimeOnlyPegData;
    class BombData;
    class IndestructiblePegData;
    class BouncerPegData;
    class EffectBouncerPegData;
    class BouncerData;
    class BouncerMinesData;
    class PegboardBlackHoleData;
    // Component records
    class InvisibleOnAwakeData;
    class LinearPegMovementData;
    class OffsetPositionOnStartData;
    class PegBlockData;
    class RotatingPegCircleData;
    class PegMoveAndReturnData;
    class PegSquareMovementData;
    class PegLocationData;
    class PegSpawnPositionData;
    class PegLayoutHolderData;

private:
    static TransformData NodeOf(const Object& object);
    static void ParseRecursive(const Object& object, const std::string& layout, TransformData& node, bool isLongPeg);
    static bool ScanForPegComponents(const Ref<Object>& object, TransformData& node);
    static void ScanForPegAttributes(const Ref<Object>& object, TransformData& node);
    static void ScanForParentTransformComponents(const Ref<Object>& object, TransformData& node);
    static void ScanForPegHazards(const Ref<Object>& object, TransformData& node);
};
