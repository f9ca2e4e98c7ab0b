using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Workshop;

/// <summary>Lets the user vote for an installed level. Never visible in the game, because there is no service that accepts votes.</summary>
public sealed class WorkshopVote : Component, IView
{
    private readonly PropertyBinding<IEnumerable<bool?>> voteTypes = new(value: [true, false]);
    private readonly PropertyBinding<bool?> voteType;
    private ListView voteList = null!;
    private IWorkshopItem? wi;
    private bool? voted;

    public WorkshopVote() => voteType = new(() => voted, Vote);

    public IWorkshopItem? workshopItem
    {
        get => wi;
        set
        {
            wi = value;
            SetupVole();
        }
    }

    /// <summary>Resets the vote and hides the component.</summary>
    public void SetupVole()
    {
        voteList.AllowSwitchOff = true;
        voted = null;
        voteType.TriggerUpdate();
        SceneObject.Active = false;
    }

    void IView.Build()
    {
        voteList = ListView.AddTo(this.AsRow(Space.Small), VoteItemFormatter.CreateRow);
        voteList.AllowSwitchOff = true;
    }

    protected override void Start()
    {
        voteTypes.BindProperty(voteList.As<bool?>().List);
        voteType.BindProperty(voteList.As<bool?>().Value);
    }

    /// <summary>Stores the vote. From now on, it can be changed, but not withdrawn.</summary>
    private void Vote(bool? up)
    {
        voteList.AllowSwitchOff = false;
        voted = up;
    }
}
