#include "engine/core/Routine.h"

#include "engine/core/Clock.h"
#include "engine/core/Component.h"

namespace {

// Fifty frames of 0.02 seconds are one second, although the sum of their floats is a little less.
constexpr double Slack = 1e-5;

// Routines that wait, in the order in which they began to.
std::vector<RoutineHandle> waiting;
// Those whose wait ended outside their turn.
std::vector<RoutineHandle> woken;
std::vector<Routine::Coroutine> ended;
int running = 0;

}

RoutineHandle RoutineRun::Start(Routine routine, Component* owner) {
    auto run = std::make_shared<RoutineRun>();
    run->_coroutine = std::exchange(routine._coroutine, nullptr);
    run->_owner = owner;
    run->_coroutine.promise().run = run.get();
    running++;
    if (!owner || !owner->Alive() || !owner->object->ActiveInHierarchy()) {
        run->End();
        return run;
    }
    std::erase_if(owner->_routines, [](const RoutineHandle& old) { return old->_ended; });
    owner->_routines.push_back(run);
    run->Resume();
    return run;
}

void RoutineRun::Resume() {
    if (_ended || _running) return;
    auto self = shared_from_this();
    _running = true;
    _wait = {};
    _coroutine.resume();
    _running = false;
    if (_ended)
        ended.push_back(_coroutine); // stopped by its own step, which was the last one
    else if (_coroutine.done())
        End();
}

void RoutineRun::End() {
    if (_ended) return;
    _ended = true;
    running--;
    if (!_running) ended.push_back(_coroutine);
    bool finished = _coroutine.done();
    for (auto& waiter : std::exchange(_waiters, {})) {
        if (finished)
            waiter->Resume();
        else
            woken.push_back(waiter);
    }
}

void RoutineRun::Stop() { End(); }

void RoutineRun::Park(Wait wait) {
    _wait = std::move(wait);
    if (_wait.kind != Wait::Run) waiting.push_back(shared_from_this());
}

void RoutineRun::ResumeDue() {
    // Routines that start to wait meanwhile continue in the next frame.
    std::vector<RoutineHandle> due = std::exchange(waiting, {});
    std::vector<RoutineHandle> later;
    for (auto& run : due) {
        if (run->_ended) continue;
        const Wait& wait = run->_wait;
        bool ready = wait.kind == Wait::Frame || (wait.kind == Wait::Scaled && Clock::now >= wait.time - Slack) ||
                     (wait.kind == Wait::Real && Clock::unscaledNow >= wait.time - Slack);
        if (wait.kind == Wait::Condition) Log::Guard([&] { ready = wait.ready(); });
        if (ready)
            run->Resume();
        else
            later.push_back(run);
    }
    waiting.insert(waiting.begin(), later.begin(), later.end());
    ResumeWoken();
}

void RoutineRun::ResumeEndOfFrame() {
    std::vector<RoutineHandle> current = std::exchange(waiting, {});
    std::vector<RoutineHandle> later;
    for (auto& run : current) {
        if (run->_ended) continue;
        if (run->_wait.kind != Wait::FrameEnd)
            later.push_back(run);
        else if (run->_owner)
            run->Resume();
    }
    waiting.insert(waiting.begin(), later.begin(), later.end());
    ResumeWoken();
}

void RoutineRun::ResumeWoken() {
    while (!woken.empty())
        for (auto& run : std::exchange(woken, {}))
            if (run->_owner) run->Resume();
}

void RoutineRun::FreeEnded() {
    for (auto coroutine : std::exchange(ended, {})) coroutine.destroy();
}

void RoutineRun::StopAllOf(const Component& owner) {
    for (auto& run : std::vector(owner._routines)) run->End();
}

int RoutineRun::Running() { return running; }

void Routine::promise_type::unhandled_exception() {
    Log::Guard([] { throw; });
}

using Awaiter = Routine::promise_type::Awaiter;

Awaiter Routine::promise_type::await_transform(NextFrame) { return {*this, {RoutineRun::Wait::Frame}, false}; }
Awaiter Routine::promise_type::await_transform(EndOfFrame) { return {*this, {RoutineRun::Wait::FrameEnd}, false}; }
Awaiter Routine::promise_type::await_transform(Seconds seconds) {
    return {*this, {RoutineRun::Wait::Scaled, Clock::now + double(seconds.count)}, false};
}
Awaiter Routine::promise_type::await_transform(RealSeconds seconds) {
    return {*this, {RoutineRun::Wait::Real, Clock::unscaledNow + double(seconds.count)}, false};
}
Awaiter Routine::promise_type::await_transform(Until until) {
    bool ready = until.ready();
    return {*this, {RoutineRun::Wait::Condition, 0, std::move(until.ready)}, ready};
}
Awaiter Routine::promise_type::await_transform(Routine routine) {
    return await_transform(run->_owner ? run->_owner->StartRoutine(std::move(routine))
                                       : RoutineRun::Start(std::move(routine), nullptr));
}
Awaiter Routine::promise_type::await_transform(RoutineHandle awaited) {
    bool ready = !awaited || awaited->Ended();
    if (!ready) awaited->_waiters.push_back(run->shared_from_this());
    return {*this, {RoutineRun::Wait::Run}, ready};
}
