using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>The rows that place the inspected block; none while what is shown has no such rows, as a point of a curve.</summary>
public sealed class TransformComponent
{
    public PropertyBinding<Vector3>? Position;
    public PropertyBinding<Vector3>? Rotation;
    public PropertyBinding<Vector3>? Scale;
}
