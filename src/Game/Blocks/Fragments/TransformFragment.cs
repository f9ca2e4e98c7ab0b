namespace Rollendra.Game.Blocks;

/// <summary>A block's position, rotation and scale, relative to its parent.</summary>
public sealed class TransformFragment : BlockFragment
{
    public override string Name => "transform";
    public override IEnumerable<IBlockAttribute> Attributes => [Position, Rotation, Scale];

    public BlockAttribute<Vector3> Position { get; private set; } = null!;
    public BlockAttribute<Vector3> Rotation { get; private set; } = null!;
    public BlockAttribute<Vector3> Scale { get; private set; } = null!;

    /// <summary>Makes the block's meshes adapt to its size, for example after its parent has changed.</summary>
    public void NotifyResized()
    {
        // Setting the scale raises the change event even if the value is the same.
        Scale.Value = Scale.Value;
    }

    protected override void Awake()
    {
        Position = new(() => RemoveNoise(Transform.LocalPosition), value => Transform.LocalPosition = RemoveNoise(value), "Position");
        Rotation = new(
            () => NormalizeAngles(Transform.LocalEulerAngles), value => Transform.LocalEulerAngles = NormalizeAngles(value), "Rotation");
        Scale = new(() => RemoveNoise(Transform.LocalScale), value => Transform.LocalScale = RemoveNoise(value), "Scale");

        // Registers the attributes, so that levels store them.
        sync(Position);
        sync(Rotation);
        sync(Scale);
        Scale.OnValueChanged += _ => GetComponentsInChildren<IBlockResized>(includeInactive: true).ForEach(part => part.OnResized());
    }

    /// <summary>
    /// Removes the rounding errors of moving and rotating: a number very close to a multiple of 0.01 is rounded to it. The tolerance is
    /// just below 0.001, so that a typed number with three decimals stays the same.
    /// </summary>
    private static Vector3 RemoveNoise(Vector3 value) => value.Snap(0.01f, precision: 0.00099f);

    private static Vector3 NormalizeAngles(Vector3 angles) =>
        new(NormalizeAngle(angles.x), NormalizeAngle(angles.y), NormalizeAngle(angles.z));

    /// <summary>Returns the same angle between 0 and 360 degrees. An angle very close to a whole number is rounded to it.</summary>
    private static float NormalizeAngle(float degrees)
    {
        var rest = degrees % 360;
        var positive = rest < 0 ? rest + 360 : rest;

        // Snap() may round an angle such as 359.95 up to 360, which is the same as 0.
        return positive.Snap(1, precision: 0.099f) % 360;
    }
}
