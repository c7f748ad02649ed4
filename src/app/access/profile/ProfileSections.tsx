/*
 * Shows the sections of the profile page as tabs, with the app version below. The active tab comes
 * from the caller rather than from local state: a click on a tab navigates to that tab's path, and
 * the new `tab` prop then selects the tab and its panel. Each navigation also stores in the
 * history state how many tab changes came before, which the profile page needs to leave in one
 * step.
 */
import { Box, Paper, Tab, Tabs, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { Profile } from '../../../client/records/account';
import { APP_VERSION_INFO } from '../../core/update/version';
import { PasswordForm } from './PasswordForm';
import { PersonalDataForm } from './PersonalDataForm';
import { ProfilePhotoCard } from './photo/ProfilePhotoCard';
import { countProfileTabChanges, PROFILE_TABS, type ProfileTab, profileTabPath } from './profileTabs';
import { MySessionsPanel } from './sessions/MySessionsPanel';

/** Keeps all tabs mounted and hides the inactive ones, so that unsaved edits survive a change of tab. */
export function ProfileSections({ profile, tab }: { profile: Profile; tab: ProfileTab }) {
  const navigate = useNavigate();
  const location = useLocation();

  // Adds a history entry instead of replacing the current one, so the back button returns to the
  // former tab.
  function showTab(chosen: ProfileTab) {
    // If the current location counts 2 tab changes, the new entry stores 3. The profile page adds
    // 1 for its own first entry, so its close button then goes back 4 steps.
    const state = { tabsSeenBefore: countProfileTabChanges(location) + 1 };
    // renders synchronously, as a quick click back to the old tab would otherwise be ignored
    navigate(profileTabPath(chosen), { state, flushSync: true });
  }

  // The Record type makes the compiler demand a panel for each tab. As all panels are mounted at
  // once, their effects and queries start even while they are hidden; PasswordForm, for example,
  // loads the password requirements before its tab is opened.
  const panels: Record<ProfileTab, ReactNode> = {
    dados: (
      <Box sx={{ display: 'grid', gridTemplateColumns: { md: '5fr 7fr' }, gap: 2 }}>
        <ProfilePhotoCard profile={profile} />
        <PersonalDataForm profile={profile} />
      </Box>
    ),
    seguranca: <PasswordForm />,
    sessoes: <MySessionsPanel />,
  };

  // Tabs and panels are built from the same list, and their ids must match for assistive
  // technology: the key 'dados' gives the tab aba-dados and the panel secao-dados, and each refers
  // to the other.
  return (
    <>
      <Paper variant="outlined">
        <Tabs
          value={tab}
          onChange={(_event, chosen: ProfileTab) => showTab(chosen)}
          variant="scrollable"
          aria-label="Seções do Meu Perfil"
          sx={{ borderBottom: 1, borderColor: 'divider' }}
        >
          {PROFILE_TABS.map(({ key, label, Icon }) => (
            <Tab
              key={key}
              value={key}
              id={`aba-${key}`}
              aria-controls={`secao-${key}`}
              label={label}
              icon={<Icon />}
              iconPosition="start"
              // on a phone the three tabs share the width, with the icon above the label
              sx={{
                flex: { xs: '1 1 0', sm: 'none' },
                flexDirection: { xs: 'column', sm: 'row' },
                gap: { xs: 0.5, sm: 1 },
                minWidth: 0,
                minHeight: 56,
                px: { xs: 0, sm: 2 },
                fontSize: { xs: '0.75rem', sm: '0.875rem' },
                '& > .MuiTab-icon': { m: 0 },
              }}
            />
          ))}
        </Tabs>
        {PROFILE_TABS.map(({ key }) => (
          <Box
            key={key}
            role="tabpanel"
            id={`secao-${key}`}
            aria-labelledby={`aba-${key}`}
            hidden={key !== tab}
            // receives the focus when the focused control disappears
            tabIndex={-1}
            sx={{ p: { xs: 1.5, sm: 3 } }}
          >
            {panels[key]}
          </Box>
        ))}
      </Paper>
      <Typography
        variant="caption"
        component="p"
        color="textSecondary"
        sx={{ mt: 1, textAlign: { xs: 'center', sm: 'right' }, userSelect: 'none' }}
      >
        v{APP_VERSION_INFO.displayVersion}
      </Typography>
    </>
  );
}
