namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of <see cref="Rotate"/> in the level editor.</summary>
public sealed class RotateFragment : TranslateFragment
{
    public override string Name => "rotate";

    public static Component Add(SceneObject block) => Add<Rotate, RotateFragment>(block);
}
