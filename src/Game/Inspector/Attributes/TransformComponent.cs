using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>Bindings of the rows for position, rotation and scale. They are null if the inspected object has no such rows.</summary>
public sealed class TransformComponent
{
    public PropertyBinding<Vector3>? Position;
    public PropertyBinding<Vector3>? Rotation;
    public PropertyBinding<Vector3>? Scale;
}
