namespace Rollendra.Game.Blocks;

/// <summary>Where a block stands in its parent, how it is turned and how large it is.</summary>
public sealed class TransformFragment : BlockFragment
{
    public override string Name => "transform";
    public override IEnumerable<IBlockAttribute> Attributes => [Position, Rotation, Scale];

    public BlockAttribute<Vector3> Position { get; private set; } = null!;
    public BlockAttribute<Vector3> Rotation { get; private set; } = null!;
    public BlockAttribute<Vector3> Scale { get; private set; } = null!;

    protected override void Awake()
    {
        Position = new(() => Transform.LocalPosition, value => Transform.LocalPosition = value.Snap(0.01f, 0.001f), "Position");
        Rotation = new(() => Transform.LocalEulerAngles, value => Transform.LocalEulerAngles = value.Snap(1, 0.1f), "Rotation");
        Scale = new(() => Transform.LocalScale, value => Transform.LocalScale = value.Snap(0.01f, 0.001f), "Scale");
        sync(Position);
        sync(Rotation);
        sync(Scale);
    }

    /// <summary>Takes the noise of moving and turning off the block before its place is written.</summary>
    public override HashSet<string> Save(Dictionary<string, string> attributes)
    {
        Position.Value = Position.Value;
        Rotation.Value = Rotation.Value;
        Scale.Value = Scale.Value;
        return base.Save(attributes);
    }
}
