namespace Rollendra.Game.Objects;

/// <summary>Offers level authors a block that turns by itself.</summary>
public sealed class RotateFragment : TranslateFragment
{
    public override string Name => "rotate";

    public static Component Add(SceneObject block) => Add<Rotate, RotateFragment>(block);
}
