namespace Rollendra.Engine.Scene;

/// <summary>The callbacks that a component class overrides. Others are never called, to save time.</summary>
[Flags]
internal enum Callbacks
{
    None = 0,
    Start = 1,
    PhysicsStep = 2,
    Update = 4,
    AfterUpdate = 8,
    Trigger = 16,
    Collision = 32,
    ChildrenChanged = 64,
    RectChanged = 128,
}
