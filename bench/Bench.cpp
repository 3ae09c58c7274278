#include "engine/Engine.h"
#include "engine/core/Layers.h"
#include "engine/physics/Physics.h"

#include <box2d/box2d.h>

#include <chrono>
#include <cstdio>

// How much the engine costs, as shares of what each thing may cost, so that the numbers mean the same on any machine.

namespace {

constexpr int Pegs = 120, Moving = 60, Steps = 35;
constexpr int OrbLayer = 13, PegLayer = 15;

// The median of many runs, in milliseconds, without the clearing up after each.
template <class Function>
double Measure(
    int runs, Function&& function, const std::function<void()>& clearUp = [] {}) {
    std::vector<double> times;
    for (int i = 0; i < runs; i++) {
        auto start = std::chrono::steady_clock::now();
        function();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        clearUp();
    }
    std::nth_element(times.begin(), times.begin() + runs / 2, times.end());
    return times[runs / 2];
}

bool Report(const char* what, double value, double limit, const char* unit) {
    std::printf("%-62s %8.3f %-5s of %g (%.0f%%)\n", what, value, unit, limit, 100 * value / limit);
    return value <= limit;
}

Vec2 PegPlace(int i) { return {float(i % 15) - 7 + (i / 15 % 2) * 0.5f, float(i / 15) - 6}; }

// Five colliders each: solid, trigger, and three for what pegs turn into.
Ref<Object> MakeBoard() {
    auto board = Object::Make("Board");
    for (int i = 0; i < Pegs; i++) {
        auto peg = Object::Make("Peg", board);
        peg->SetPosition(PegPlace(i));
        peg->SetLayer(PegLayer);
        for (int part = 0; part < 5; part++) {
            auto circle = peg->Add<CircleCollider>();
            circle->SetRadius(0.2f + 0.01f * part);
            circle->SetTrigger(part > 0);
        }
    }
    return board;
}

class BareWorld {
public:
    BareWorld() {
        _world.SetAllowSleeping(false);
        for (int i = 0; i < Pegs; i++) {
            b2BodyDef place;
            place.position = {PegPlace(i).x, PegPlace(i).y};
            _pegs[i] = _world.CreateBody(&place);
            for (int part = 0; part < 5; part++) AddCircle(*_pegs[i], 0.2f + 0.01f * part, part > 0);
        }
        b2BodyDef flying;
        flying.type = b2_dynamicBody;
        _orb = _world.CreateBody(&flying);
        AddCircle(*_orb, 0.232f, false);
    }
    void Fly() {
        _orb->SetTransform({0, 4.5f}, 0);
        _orb->SetLinearVelocity({6.7f, 0});
        for (int i = 0; i < Steps; i++) _world.Step(Time::Step, 8, 3);
    }

private:
    static void AddCircle(b2Body& body, float radius, bool sensor) {
        b2CircleShape circle;
        circle.m_radius = radius;
        b2FixtureDef definition;
        definition.shape = &circle;
        definition.density = 1;
        definition.isSensor = sensor;
        body.CreateFixture(&definition);
    }
    b2World _world{{0, -Physics::Gravity}};
    b2Body* _pegs[Pegs];
    b2Body* _orb;
};

// What an aim line does: the copied board is stepped, and the present places of real pegs are written to their copies
// before each step.
bool MeasureAimLine() {
    BareWorld bare;
    auto board = MakeBoard();
    std::vector<Ref<Object>> pegs;
    for (Object* peg : board->Children()) pegs.push_back(peg);
    auto orb = Object::Make("Orb");
    orb->SetLayer(OrbLayer);
    auto body = orb->Add<Body>();
    orb->Add<CircleCollider>()->SetRadius(0.232f);
    PhysicsWorld world = PhysicsWorld::Active();
    float shift = 0;
    auto fly = [&](int moving, bool whileFlying) {
        body->SetPosition({0, 4.5f});
        body->SetVelocity({6.7f, 0});
        shift += 0.01f;
        for (int i = 0; i < Steps; i++) {
            if (whileFlying) shift += 0.01f;
            for (int peg = 0; peg < moving; peg++)
                pegs[peg]->SetPosition(PegPlace(peg) + Vec2{std::sin(shift) * 0.3f, 0});
            world.Advance();
        }
    };
    double least = Measure(400, [&] { bare.Fly(); });
    double still = Measure(400, [&] { fly(0, false); });
    double moved = Measure(400, [&] { fly(Moving, false); });
    double moving = Measure(400, [&] { fly(Moving, true); });
    std::printf("35 bare steps of the physics library: %.3f ms\n", least);
    bool good = Report("Aim line over a still board, against bare steps", still / least, 2, "times");
    good &= Report("Aim line over 60 pegs that moved since the last one", moved / least, 5, "times");
    std::printf("%-62s %8.3f times\n", "  the same if they went on moving during the line", moving / least);
    World::Reset();
    return good;
}

bool MeasureCopy() {
    auto board = MakeBoard();
    PhysicsWorld world = PhysicsWorld::Active();
    world.Advance();
    Ref<Object> copy;
    double time = Measure(
        50,
        [&] {
            copy = board->CopyAt({0, 30, 0});
            Physics::AtPoint({}); // with all shapes
        },
        [&] {
            copy->Destroy();
            World::Advance(0);
        });
    World::Reset();
    return Report("Copying a board of 120 pegs with five colliders each", time, 5, "ms");
}

class Bystander : public Component {
    FIELDS(Bystander, Component)
};

class Walker : public Component {
    FIELDS(Walker, Component)
public:
    void Frame() override { _steps++; }

private:
    int _steps = 0;
};

REGISTER(Bystander, Walker);

bool MeasureFrame() {
    for (int i = 0; i < 1000; i++) {
        auto object = Object::Make("Object");
        object->Add<Bystander>();
        object->Add<Bystander>();
        object->Add<Walker>();
    }
    World::Advance(1 / 60.0f);
    double time = Measure(600, [] { World::Advance(1 / 60.0f); });
    World::Reset();
    return Report("A frame of 1,000 objects with three components each", time, 0.3, "ms");
}

// A lively battle: everybody breathes, much moves, sparks fly.
bool MeasureMotion() {
    Content::Open();
    for (int i = 0; i < 200; i++) {
        auto object = Object::Make("Mover");
        object->Add<Animator>()->SetController(Content::Get<AnimatorController>("enemy"));
        Tween::MoveX(object, 5, 1).ThereAndBack();
        if (i % 10) continue;
        auto system = object->Add<ParticleSystem>();
        system->rate = 50;
        system->loop = true;
    }
    for (int i = 0; i < 120; i++) World::Advance(1 / 60.0f);
    double frame = Measure(200, [] { World::Advance(1 / 60.0f); });
    World::Reset();
    return Report("A frame of 200 animators, 200 tweens and 1000 particles", frame, 0.5, "ms");
}

}

int main() {
    Layers::SetMeeting(PegLayer, Layers::Mask(OrbLayer)); // as the game has it: pegs don't meet each other
    bool good = MeasureAimLine();
    good &= MeasureCopy();
    good &= MeasureFrame();
    good &= MeasureMotion();
    return good ? 0 : 1;
}
