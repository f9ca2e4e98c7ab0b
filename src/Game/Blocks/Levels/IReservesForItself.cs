namespace Rollendra.Game.Blocks;

/// <summary>
/// A component that reserves the budget for its light or body itself, even if it is a copy, so <see cref="BlockWeight"/> leaves it out.
/// </summary>
internal interface IReservesForItself
{
    BudgetKind ReservedKind { get; }
}
