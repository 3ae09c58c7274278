#include "game/pegboard/PegboardParser.h"

#include "engine/storage/Files.h"
#include "engine/storage/Serializer.h"
#include "game/enemies/bosses/DragonPegLayoutSimulation.h"
#include "game/enemies/bosses/PaintingBoardSection.h"
#include "game/pegboard/BezierMeshGenerator.h"
#include "game/pegboard/BoardObstacles.h"
#include "game/pegboard/BoidsPegLayout.h"
#include "game/pegboard/Bomb.h"
#include "game/pegboard/EffectPeg.h"
#include "game/pegboard/FlickeringPeg.h"
#include "game/pegboard/IndestructiblePeg.h"
#include "game/pegboard/MirroredPeg.h"
#include "game/pegboard/MovingPegs.h"
#include "game/pegboard/PegLayoutAlternator.h"
#include "game/pegboard/PegLayoutLoader.h"
#include "game/pegboard/PegSplineFollow.h"
#include "game/pegboard/PegTeleport.h"
#include "game/pegboard/PegboardRecords.h"
#include "game/pegboard/RandomObscuredPegGrid.h"
#include "game/pegboard/RandomPegField.h"
#include "game/pegboard/RefreshingRevealsPegsBehaviour.h"
#include "game/pegboard/SlimeOnlyPeg.h"
#include "game/rooms/ChestScenarioController.h"

const OrderedMap<PegboardParser::ComponentType, std::string> PegboardParser::componentTypesMap{
    {ComponentType::RegularPeg, "peg_regular"},
    {ComponentType::BezierMeshGenerator, "peg_long"},
    {ComponentType::SlimeOnlyPeg, "peg_slime_only"},
    {ComponentType::Bomb, "peg_bomb"},
    {ComponentType::IndestructiblePeg, "indestructible_peg"},
    {ComponentType::BouncerPeg, "bouncer_peg"},
    {ComponentType::EffectPeg, "effect_peg"},
    {ComponentType::InvisibleOnAwake, "attr_invisible_on_awake"},
    {ComponentType::FlickeringPeg, "attr_flickering_peg"},
    {ComponentType::LinearPegMovement, "attr_moving_peg_linear"},
    {ComponentType::MirroredPeg, "attr_mirrored_peg"},
    {ComponentType::OffsetPositionOnStart, "attr_offset_pos_on_start"},
    {ComponentType::PegMoveAndReturn, "attr_moving_peg_return"},
    {ComponentType::PegBlock, "parent_peg_block"},
    {ComponentType::RandomPegField, "parent_random_peg_field"},
    {ComponentType::RotatingPegCircle, "parent_rotating_peg_circle"},
    {ComponentType::FireworkMovement, "parent_firework_movement"},
    {ComponentType::FlickeringPegLoopCreator, "parent_flickering_loop"},
    {ComponentType::PegSquareMovement, "peg_square_movement"},
    {ComponentType::PegSplineFollow, "peg_spline_follow"},
    {ComponentType::PegboardBlackHole, "obstacle_black_hole"},
    {ComponentType::RandomObscuredPegGrid, "obstacle_obscured_peg_grid"},
    {ComponentType::Bouncer, "obstacle_bouncer"},
    {ComponentType::BouncerMines, "obstacle_bouncer_mines"},
    {ComponentType::DragonPegLayoutSimulator, "dragon_peg_layout_simulator "},
    {ComponentType::DisappearForNavigation, "disappear_nav"},
    {ComponentType::BoidsPegLayout, "boids_peg_layout"}};

Ref<Object> PegboardParser::Component::CreateEmptyTransform(const TransformData& node) {
    Log::Error("We've fetched a null prefab for a regular or dull peg, creating an empty transform and skipping");
    return Object::Make(node.name + " empty");
}

Ref<Object> PegboardParser::Component::Instantiate(const std::string& name, const TransformData& node,
                                                   const Ref<Object>& parent) {
    auto source = PegLayoutLoader::GetPegboardAsset(name);
    if (!source) return CreateEmptyTransform(node);
    auto made = source->CopyAt({node.posX, node.posY}, parent);
    made->SetLocalScale({node.scaleX, node.scaleY, 0});
    made->name = node.name;
    made->SetActive(node.enabled);
    return made;
}

// Writing

PegboardParser::TransformData PegboardParser::NodeOf(const Object& object) {
    TransformData node;
    node.name = object.name;
    node.posX = object.Position().x;
    node.posY = object.Position().y;
    node.scaleX = object.LocalScale().x;
    node.scaleY = object.LocalScale().y;
    node.enabled = object.IsActive();
    return node;
}

PegboardParser::PegboardData PegboardParser::Export(const Object& root) {
    PegboardData data;
    data.name = root.name;
    data.posX = root.Position().x;
    data.posY = root.Position().y;
    TransformData node = NodeOf(root);
    ScanForParentTransformComponents(root, node);
    if (auto alternator = root.Get<PegLayoutAlternator>()) {
        alternator->_pegboardA->SetActive(true);
        alternator->_pegboardB->SetActive(true);
    }
    ParseRecursive(root, data.name, node, false);
    data.transforms.push_back(std::move(node));
    return data;
}

void PegboardParser::ParsePegboard(const Object& root, const std::filesystem::path& folder) {
    Files::Write(folder / (root.name + ".bytes"), Serializer::Write(Export(root)));
}

void PegboardParser::ParseRecursive(const Object& object, const std::string& layout, TransformData& parent,
                                    bool isLongPeg) {
    for (const Object* child : object.Children()) {
        TransformData& node = parent.child.emplace_back(NodeOf(*child));
        if (ScanForPegComponents(*child, node)) {
            if (isLongPeg)
                Log::Warning("Found regular pegs parented to long pegs in object " + object.name + ", peg layout " +
                             layout);
            ScanForPegAttributes(*child, node);
            // What hangs on other pegs comes from their templates.
            if (node.prefab->IsOfType(ComponentType::BezierMeshGenerator)) ParseRecursive(*child, layout, node, true);
        } else {
            ScanForParentTransformComponents(*child, node);
            ScanForPegHazards(*child, node);
            ParseRecursive(*child, layout, node, false);
        }
    }
}

bool PegboardParser::ScanForPegComponents(const Object& object, TransformData& node) {
    // A slime pad is a regular peg too, so the order matters.
    if (auto firework = object.Get<FireworkMovement>()) {
        node.prefab = std::make_shared<FireworkMovementData>(*firework);
    } else if (auto bouncer = object.Get<Bouncer>()) {
        if (bouncer->useMinesPrefab)
            node.prefab = std::make_shared<BouncerMinesData>();
        else
            node.prefab = std::make_shared<BouncerData>();
    } else if (auto generator = object.Get<BezierMeshGenerator>()) {
        node.prefab = std::make_shared<LongPegData>(*generator);
    } else if (object.Get<SlimeOnlyPeg>()) {
        node.prefab = std::make_shared<SlimeOnlyPegData>();
    } else if (auto bomb = object.Get<Bomb>()) {
        node.prefab = std::make_shared<BombData>(*bomb);
    } else if (object.Get<IndestructiblePeg>()) {
        node.prefab = std::make_shared<IndestructiblePegData>();
    } else if (auto bouncerPeg = object.Get<BouncerPeg>()) {
        if (auto rune = object.GetInChildren<EffectPeg>(true))
            node.prefab = std::make_shared<EffectBouncerPegData>(*rune);
        else
            node.prefab = std::make_shared<BouncerPegData>(*bouncerPeg);
    } else if (auto peg = object.Get<RegularPeg>()) {
        node.prefab = std::make_shared<RegularPegData>(*peg);
    }
    return bool(node.prefab);
}

namespace {

// Adds the record of a part if the object has one. Most kinds remember whether it was switched on.
template <class Record, class T>
void Scan(const Object& object, PegboardParser::TransformData& node, bool remembersEnabled = true) {
    auto part = object.Get<T>();
    if (!part) return;
    std::shared_ptr<Record> record;
    if constexpr (std::is_constructible_v<Record, const T&>)
        record = std::make_shared<Record>(*part);
    else
        record = std::make_shared<Record>();
    if (remembersEnabled) record->enabled = part->IsEnabled();
    node.components.push_back(record);
}

}

// The order is the one in which the parts are added again.
void PegboardParser::ScanForPegAttributes(const Object& object, TransformData& node) {
    Scan<InvisibleOnAwakeData, InvisibleOnAwake>(object, node);
    Scan<FlickeringPegData, FlickeringPeg>(object, node);
    Scan<LinearPegMovementData, LinearPegMovement>(object, node);
    Scan<MirroredPegData, MirroredPeg>(object, node);
    Scan<OffsetPositionOnStartData, OffsetPositionOnStart>(object, node);
}

void PegboardParser::ScanForParentTransformComponents(const Object& object, TransformData& node) {
    Scan<LinearPegMovementData, LinearPegMovement>(object, node);
    Scan<PegBlockData, PegBlock>(object, node);
    Scan<RandomPegFieldData, RandomPegField>(object, node);
    Scan<PegTeleportData, PegTeleport>(object, node);
    Scan<RotatingPegCircleData, RotatingPegCircle>(object, node);
    Scan<PegMoveAndReturnData, PegMoveAndReturn>(object, node);
    Scan<FlickeringPegLoopCreatorData, FlickeringPegLoopCreator>(object, node);
    Scan<DragonPegLayoutSimData, DragonPegLayoutSimulation>(object, node);
    Scan<PegSquareMovementData, PegSquareMovement>(object, node);
    Scan<RandomObscuredPegGridData, RandomObscuredPegGrid>(object, node, false);
    Scan<BoidsPegLayoutData, BoidsPegLayout>(object, node, false);
    Scan<RefreshingRevealsPegsData, RefreshingRevealsPegsBehaviour>(object, node, false);
    Scan<PegLocationData, PegLocation>(object, node, false);
    Scan<PegLayoutAlternatorData, PegLayoutAlternator>(object, node, false);
    Scan<MirroredPegData, MirroredPeg>(object, node);
    Scan<PegSpawnPositionData, PegSpawnPosition>(object, node, false);
    Scan<PaintingBoardSectionData, PaintingBoardSection>(object, node, false);
    Scan<ScenarioNavigationBonusChestData, ScenarioNavigationBonusChest>(object, node);
    Scan<PegLayoutHolderData, PegLayoutHolder>(object, node, false);
    Scan<PegSplineFollowData, PegSplineFollow>(object, node, false);
}

void PegboardParser::ScanForPegHazards(const Object& object, TransformData& node) {
    if (auto hole = object.Get<PegboardBlackHole>()) node.prefab = std::make_shared<PegboardBlackHoleData>(*hole);
}

PegboardParser::PegboardData PegboardParser::Read(const std::filesystem::path& file) {
    auto bytes = Files::Read(file);
    if (!bytes) throw std::runtime_error("There is no board " + file.string());
    return Serializer::Read<PegboardData>(*bytes).value_or(PegboardData());
}
