namespace Rollendra.Game.Blocks;

/// <summary>A part that draws on the budget itself for its lamp or body, even in a copy, so <see cref="BlockWeight"/> omits that.</summary>
internal interface IDrawsForItself
{
    BudgetKind Drawn { get; }
}
