namespace Rollendra.Game.Objects;

/// <summary>Offers level authors a block that travels by itself.</summary>
public sealed class MoveFragment : TranslateFragment
{
    public override string Name => "move";

    public static Component Add(SceneObject block) => Add<Move, MoveFragment>(block);
}
