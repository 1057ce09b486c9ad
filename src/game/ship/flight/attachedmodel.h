// Hangs a ship's model under its object for the length of a scope.
//
// Otherwise the model has no parent, and what is computed through it ends in the ship's frame.
#pragma once

#include "engine3d/scene.h"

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
