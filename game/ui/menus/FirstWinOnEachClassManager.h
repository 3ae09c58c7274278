#pragma once

#include "engine/interface/Canvas.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Ease.h"

class Localize;
enum class Class : int;

// A picture of four slices, one for each class that has won; the latest one shines.
class ClassWinPrefab : public Component {
    FIELDS(ClassWinPrefab, Component, kobbinSlice, vuzorivaSlice, zarirodeSlice, vidavezezoSlice, kobbinSliceShiny,
           vuzorivaSliceShiny, zarirodeSliceShiny, vidavezezoSliceShiny)

public:
    Ref<Object> kobbinSlice, vuzorivaSlice, zarirodeSlice, vidavezezoSlice;
    Ref<Object> kobbinSliceShiny, vuzorivaSliceShiny, zarirodeSliceShiny, vidavezezoSliceShiny; // inactive

    void SetShinySliceForClassWeJustWonWith(Class won);
    void Created() override;
};

// Celebrates the first victory with a class, over the run's summary.
class FirstWinOnEachClassManager : public Component {
    FIELDS(FirstWinOnEachClassManager, Component, fadeInLength, fadeOutLength, fadeInEase, fadeOutEase,
           _moveToRunSummaryDetailsButton, dismissButton, _classWinPrefab, text, wonOnAllClassesTextKey)
    OPERATIONS(&FirstWinOnEachClassManager::FadeOutAndContinue)

public:
    float fadeInLength = 4, fadeOutLength = 4;
    Ease fadeInEase = Ease::Linear, fadeOutEase = Ease::Linear;
    Ref<Button> dismissButton;
    Ref<Localize> text;
    std::string wonOnAllClassesTextKey; // instead of the text's own, once no class is left

    bool panelActive() const { return _panelActive; }
    void DoFirstWinOnClassAnimation(Class won);
    void FadeOutAndContinue();

    void Created() override;

private:
    Ref<Button> _moveToRunSummaryDetailsButton;
    Ref<ClassWinPrefab> _classWinPrefab;
    Ref<CanvasGroup> _canvasGroup;
    Ref<Image> _blackBackground;
    bool _panelActive = false;
};
