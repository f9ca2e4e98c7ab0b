namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of <see cref="Move"/> in the level editor.</summary>
public sealed class MoveFragment : TranslateFragment
{
    public override string Name => "move";

    public static Component Add(SceneObject block) => Add<Move, MoveFragment>(block);
}
