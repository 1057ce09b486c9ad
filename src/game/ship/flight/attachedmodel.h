// Hangs a ship's model under its object for the length of a scope.
//
// Otherwise the model has no parent, and what is computed through it ends in the ship's frame.
#pragma once

#include "engine3d/scene.h"
#include "game/ship/record.h"

// The most detailed one; null without a model.
inline Scene* shipGetMainScene(const Ship* ship) {
    return ship->scenes.empty() ? ship->scene : ship->scenes.front().scene;
}

class AttachedModel {
public:
    AttachedModel(Object3D* object, const Scene* scene) {
        if (!object || !scene || !scene->root || scene->root->parent) return;
        root_ = scene->root;
        objectAttach(object, scene->root);
    }
    ~AttachedModel() {
        if (root_) objectDetach(root_.get());
    }
    AttachedModel(const AttachedModel&) = delete;
    AttachedModel& operator=(const AttachedModel&) = delete;

private:
    Ref<Object3D> root_;
};

// The other level of detail goes to the same frame of the same animation.
inline void sceneCopyMoment(Scene* from, Scene* to) {
    if (!from->current() || from->currentAnimation >= std::ssize(to->animations)) return;
    to->currentAnimation = from->currentAnimation;
    to->current()->currentFrame = from->current()->currentFrame;
}
