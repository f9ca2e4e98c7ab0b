namespace Rollendra.Game.Blocks;

/// <summary>
/// A component that reserves the budget for its light or body itself, even if it is a copy. <see cref="BlockWeight"/> leaves it out, so
/// that it isn't counted twice.
/// </summary>
internal interface IReservesForItself
{
    BudgetKind ReservedKind { get; }
}
