namespace Rollendra.Game.Objects;

/// <summary>Lets level authors make a block travel by itself.</summary>
public sealed class MoveFragment : TranslateFragment
{
    public override string Name => "move";

    public static Component Add(SceneObject block) => Add<Move, MoveFragment>(block);
}
