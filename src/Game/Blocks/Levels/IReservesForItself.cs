namespace Rollendra.Game.Blocks;

/// <summary>A part that reserves the budget for its lamp or body itself, even in a copy, so <see cref="BlockWeight"/> omits that.</summary>
internal interface IReservesForItself
{
    BudgetKind ReservedKind { get; }
}
