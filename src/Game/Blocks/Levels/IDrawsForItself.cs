namespace Rollendra.Game.Blocks;

/// <summary>A part that draws for its own lamp or body, in a copy too, so <see cref="BlockWeight"/> leaves that out.</summary>
internal interface IDrawsForItself
{
    BudgetKind Drawn { get; }
}
