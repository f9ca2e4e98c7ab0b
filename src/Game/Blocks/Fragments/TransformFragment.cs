namespace Rollendra.Game.Blocks;

/// <summary>A block's position, rotation and scale, relative to its parent.</summary>
public sealed class TransformFragment : BlockFragment
{
    public override string Name => "transform";
    public override IEnumerable<IBlockAttribute> Attributes => [Position, Rotation, Scale];

    public BlockAttribute<Vector3> Position { get; private set; } = null!;
    public BlockAttribute<Vector3> Rotation { get; private set; } = null!;
    public BlockAttribute<Vector3> Scale { get; private set; } = null!;

    /// <summary>Makes the block's meshes fit its size. To be called when its parent has changed, and so perhaps its size.</summary>
    public void AnnounceScale() => Scale.Value = Scale.Value;

    protected override void Awake()
    {
        Position = new(() => Clean(Transform.LocalPosition), value => Transform.LocalPosition = Clean(value), "Position");
        Rotation = new(
            () => CleanAngles(Transform.LocalEulerAngles), value => Transform.LocalEulerAngles = CleanAngles(value), "Rotation");
        Scale = new(() => Clean(Transform.LocalScale), value => Transform.LocalScale = Clean(value), "Scale");
        sync(Position);
        sync(Rotation);
        sync(Scale);
        Scale.OnValueChanged += _ => GetComponentsInChildren<IBlockResized>(includeInactive: true).ForEach(part => part.OnResized());
    }

    /// <summary>
    /// Removes the rounding errors of moving and rotating: a number very close to a multiple of 0.01 is rounded to it. The tolerance is
    /// just below 0.001, so that a number with three decimals stays as somebody typed it.
    /// </summary>
    private static Vector3 Clean(Vector3 value) => value.Snap(0.01f, precision: 0.00099f);

    private static Vector3 CleanAngles(Vector3 angles) => new(CleanAngle(angles.x), CleanAngle(angles.y), CleanAngle(angles.z));

    /// <summary>
    /// Returns the same angle from 0 up to 360 degrees. An angle that is very close to a whole number is rounded to that number.
    /// </summary>
    private static float CleanAngle(float degrees)
    {
        var rest = degrees % 360;
        var positive = rest < 0 ? rest + 360 : rest;

        // An angle such as 359.95 has just become 360.
        return positive.Snap(1, precision: 0.099f) % 360;
    }
}
