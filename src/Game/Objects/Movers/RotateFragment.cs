namespace Rollendra.Game.Objects;

/// <summary>Lets level authors make a block turn by itself.</summary>
public sealed class RotateFragment : TranslateFragment
{
    public override string Name => "rotate";

    public static Component Add(SceneObject block) => Add<Rotate, RotateFragment>(block);
}
