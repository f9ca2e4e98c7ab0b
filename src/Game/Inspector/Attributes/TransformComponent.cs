using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>The inspected object's position, rotation and scale. Null if it has no such rows, like a point of a curve.</summary>
public sealed class TransformComponent
{
    public PropertyBinding<Vector3>? Position;
    public PropertyBinding<Vector3>? Rotation;
    public PropertyBinding<Vector3>? Scale;
}
